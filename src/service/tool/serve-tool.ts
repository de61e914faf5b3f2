/*
 * Reads one line of JSON from a socket, runs the handler that it names, and ends the connection
 * with one line of JSON. The request is checked for length, shape, verb and arguments before its
 * caller is identified. Whatever throws on the way becomes a failure in the reply, and closing the
 * socket aborts the signal that the handler got with its caller.
 */
import type { Socket } from 'node:net'
import { errorMessage } from '../../domain/error-message'
import { parseJson } from '../../domain/parse-json'
import { isPlainRecord } from '../../domain/plain-record'
import { Failure, invalidArgument, notAvailable } from '../requests/failure'
import { faultIn, isOperation } from './operations'
import type { ToolCaller, ToolCallers } from './tool-callers'
import type { ToolAnswer, ToolReply } from './tool-messages'
import type { ToolHandlers } from './tool-verbs'

type AnyHandler = (given: object, caller: ToolCaller) => string | ToolAnswer | Promise<string | ToolAnswer>

const LONGEST_REQUEST = 1024 * 1024

/** Answers the one request of a connection from the tool `quilfen`. */
export function serveTool(socket: Socket, handlers: ToolHandlers, callers: ToolCallers): void {
  const going = new AbortController()
  const answer = async (line: string): Promise<ToolReply> => {
    try {
      if (line.length > LONGEST_REQUEST) throw invalidArgument('The request is too long.')
      const request = parseJson(line)
      if (!isPlainRecord(request)) throw invalidArgument('The request must be one line of JSON.')
      const { verb, given } = request
      // Own keys only, or an inherited name such as "toString" would pass for a verb.
      if (typeof verb !== 'string' || !Object.hasOwn(handlers, verb)) throw notAvailable(String(verb))
      if (!isPlainRecord(given)) throw invalidArgument('The request must say what is given.')
      const fault = isOperation(verb) && faultIn(verb, given)
      if (fault) throw invalidArgument(fault)
      const perform = handlers[verb as keyof ToolHandlers] as AnyHandler
      const answer = await perform(given, { ...(await callers.identify(request)), gone: going.signal })
      return typeof answer === 'string' ? { text: answer } : answer
    } catch (error) {
      // A Failure is meant for the caller alone, while other errors are also logged here.
      if (!(error instanceof Failure)) console.error('A request of the tool failed:', error)
      return { failure: errorMessage(error) }
    }
  }

  let received = ''
  const receive = async (text: string) => {
    received += text
    // Looking at the newest piece is enough, since earlier ones had no line end. The limit stops a
    // line without end from piling up.
    if (!text.includes('\n') && received.length <= LONGEST_REQUEST) return
    // Must come before the wait for the answer, or more data would have the request answered
    // twice.
    socket.off('data', receive)
    socket.end(`${JSON.stringify(await answer(received.split('\n', 1)[0]!))}\n`)
  }
  socket.setEncoding('utf8').on('data', receive)
  // A caller that has gone needs no answer.
  socket.on('error', () => {}).on('close', () => going.abort())
}
