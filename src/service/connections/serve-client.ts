/*
 * Decodes each payload of a connection and passes it on by its kind. The hello comes first: until
 * it has set `forgetAttempt`, anything else throws, and the connection ends on what `receive`
 * throws. Large requests may come in parts, which are kept here by request until the last one.
 */
import { CAPABILITIES } from '../../infrastructure/wire/capabilities'
import { PROTOCOL_MAJOR, PROTOCOL_MINOR } from '../../infrastructure/wire/protocol-versions'
import { machineIdentity } from '../machine-identity'
import type { Connection } from './connection'
import type { ConnectionAttempts } from './connection-attempts'
import type { DecodedRequest, MessageCodec } from './message-codec'

/**
 * Speaks with one client from its hello to its end. Every readable hello is answered, also one of another protocol:
 * the client itself tells its user what does not fit. Anything else in its place ends the connection.
 */
export function serveClient(
  connection: Connection,
  codec: MessageCodec,
  identity: { serviceId: string; build: string },
  attempts: ConnectionAttempts,
  answer: (request: DecodedRequest) => void,
): void {
  let forgetAttempt: (() => void) | undefined
  const parts = new Map<string, Uint8Array[]>()
  const receive = (payload: Uint8Array) => {
    const { clientHello, request, requestPart, eventReceipt } = codec.decode(payload)
    if (clientHello) {
      // A second hello on the same connection would otherwise count twice, and its device would
      // stay active after the close.
      forgetAttempt?.()
      forgetAttempt = attempts.note(clientHello)
      connection.send(codec.encodeHello(serviceHello(identity)))
    } else if (request && forgetAttempt) {
      answer(request)
    } else if (requestPart && forgetAttempt) {
      const { requestId, content, isLast } = requestPart
      const arrived = [...(parts.get(requestId) ?? []), content]
      if (isLast) {
        parts.delete(requestId)
        // Joined, the parts are a whole encoded message, so it takes the same way as one that came
        // in one piece.
        receive(Buffer.concat(arrived))
      } else {
        parts.set(requestId, arrived)
        // An empty response acknowledges every part but the last, which gets the answer to the
        // request itself.
        connection.send(codec.encodeResponse(requestId))
      }
    } else if (eventReceipt && forgetAttempt) {
      connection.confirm(Number(eventReceipt.sequence))
    } else {
      throw new Error('The client sent something else than its hello, a request or a receipt.')
    }
  }
  connection.onMessage(receive)
  // A connection may close before its hello, with nothing to forget.
  connection.onClosed(() => forgetAttempt?.())
}

function serviceHello(identity: object): Record<string, unknown> {
  const { version, os, architecture } = machineIdentity()
  return {
    protocolMajor: PROTOCOL_MAJOR,
    protocolMinor: PROTOCOL_MINOR,
    ...identity,
    serviceVersion: version,
    os,
    architecture,
    capabilities: CAPABILITIES,
  }
}
