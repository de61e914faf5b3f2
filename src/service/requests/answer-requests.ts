import { errorMessage } from '../../domain/error-message'
import { MAX_PAYLOAD_LENGTH } from '../../infrastructure/wire/frame'
import type { Connection } from '../connections/connection'
import type { DecodedRequest, MessageCodec } from '../connections/message-codec'
import { Failure, invalidArgument, replyTooLarge, withinTime } from './failure'
import type { Caller, RequestHandlers } from './requests'

/** Clients give up a whole connection when one reply takes 30 s. */
const LONGEST_ANSWER_MS = 25_000

/** What walks whole trees of folders is given 30 minutes by clients. */
const LONGEST_WALK_MS = 29.5 * 60_000
/** For a usage snapshot they have 5 minutes, but only when every transcript is to be read again. */
const LONGEST_USAGE_SCAN_MS = 4.5 * 60_000

/** Changes of the layout take effect in the order of a connection's requests, also while one waits for its shell. */
const LAYOUT_CHANGES: ReadonlySet<string> = new Set<keyof RequestHandlers>([
  'createWorkspace',
  'reassignWorkspaceDirectory',
  'renameWorkspace',
  'reorderWorkspace',
  'closeWorkspace',
  'createSessionTab',
  'createTemporaryTab',
  'resumeAgentSession',
  'renameSessionTab',
  'reorderSessionTab',
  'mergeSessionTab',
  'closeSessionTab',
  'splitPane',
  'movePane',
  'detachPaneToTab',
  'resizeSplit',
  'closePane',
])

/** One that waits for a silent drive or keeper holds up the next change no longer. */
const LONGEST_TURN_MS = 1000

type Answer = object | undefined | Promise<object | undefined>
type Handler = (body: unknown, caller: Caller) => Answer

/** Answers every request of one connection, with an error when nothing else is possible. */
export function answerRequests(
  connection: Connection,
  handlers: RequestHandlers,
  codec: MessageCodec,
): (request: DecodedRequest) => void {
  let latestChange: Promise<unknown> | undefined
  const changeInTurn = (change: () => Answer) => {
    const result = latestChange ? withinTime(latestChange, LONGEST_TURN_MS).then(change, change) : change()
    if (result instanceof Promise) {
      latestChange = result
      const end = () => {
        if (latestChange === result) latestChange = undefined
      }
      result.then(end, end)
    }
    return result
  }

  const perform = (operation: string, body: unknown, caller: Caller) => {
    const handler = Object.hasOwn(handlers, operation) && (handlers as Record<string, Handler>)[operation]
    if (!handler) throw invalidArgument('The request names nothing that this service knows.')
    const answer = () => {
      const result = handler(body, caller)
      return result instanceof Promise
        ? withinTime(result, longestAnswerMs(operation as keyof RequestHandlers, body))
        : result
    }
    return LAYOUT_CHANGES.has(operation) ? changeInTurn(answer) : answer()
  }

  return ({ requestId, attachmentId, idempotencyKey: _, ...members }) => {
    const reply = (body?: object) => {
      const payload = codec.encodeResponse(requestId, body)
      if (payload.length > MAX_PAYLOAD_LENGTH) throw replyTooLarge()
      connection.send(payload)
    }
    const refuse = (error: unknown) => reply({ error: errorRecord(error) })
    try {
      const [operation = '', body] = Object.entries(members)[0] ?? []
      const result = perform(operation, body, { connection, attachmentId })
      // An answer that is there is sent at once: a snapshot must not miss what is answered before it.
      if (result instanceof Promise) result.then(reply).catch(refuse)
      else reply(result)
    } catch (error) {
      refuse(error)
    }
  }
}

function longestAnswerMs(operation: keyof RequestHandlers, body: unknown): number {
  const { waitsForCopy, forceRefresh } = body as { waitsForCopy?: boolean; forceRefresh?: boolean }
  if (operation === 'copyFile' || operation === 'deleteFile' || waitsForCopy) return LONGEST_WALK_MS
  return operation === 'getUsageSnapshot' && forceRefresh ? LONGEST_USAGE_SCAN_MS : LONGEST_ANSWER_MS
}

function errorRecord(error: unknown): { code: string; message: string } {
  if (error instanceof Failure) return { code: error.code, message: error.message }
  console.error('A request failed:', error)
  return { code: '', message: errorMessage(error) || 'The service failed.' }
}
