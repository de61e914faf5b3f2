import type { Readable, Writable } from 'node:stream'
import { Protocol } from './protocol'

/** Sites name their windows and frames as they like. To read hundreds of megabytes would hold up all keys for seconds. */
const LONGEST_EVENT_BYTES = 16 * 2 ** 20

/** On the pipes every text ends with a zero byte. */
export function connectPipes(toBrowser: Writable, fromBrowser: Readable): Protocol {
  const protocol = new Protocol(text => toBrowser.write(`${text}\0`))
  let parts: Buffer[] = []
  fromBrowser.on('data', (data: Buffer) => {
    let start = 0
    for (let end = data.indexOf(0); end >= 0; end = data.indexOf(0, start)) {
      const text = [...parts, data.subarray(start, end)]
      parts = []
      start = end + 1
      receive(protocol, text)
    }
    if (start < data.length) parts.push(data.subarray(start))
  })
  // A pipe breaks when the browser ends, which its exit reports.
  for (const pipe of [toBrowser, fromBrowser]) pipe.on('error', () => {})
  return protocol
}

function receive(protocol: Protocol, parts: readonly Buffer[]): void {
  const bytes = parts.reduce((sum, { length }) => sum + length, 0)
  const event = bytes > LONGEST_EVENT_BYTES && nameOf(parts)
  if (event) protocol.pass(event.sessionId, event.method)
  else protocol.receive(Buffer.concat(parts).toString())
}

/** Of an event, and not of an answer: somebody waits for that, such as for a picture. */
function nameOf(parts: readonly Buffer[]): { method: string; sessionId: string } | undefined {
  const [begin, end] = [parts.slice(0, 2), parts.slice(-2)].map(some => Buffer.concat(some).toString())
  const [, method] = /^\{"method":"([\w.]+)"/.exec(begin!) ?? []
  const [, sessionId = ''] = /"sessionId":"(\w+)"\}$/.exec(end!) ?? []
  return method === undefined ? undefined : { method, sessionId }
}
