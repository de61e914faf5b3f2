/*
 * Lets a test play the service at the far end of a real client's socket. The client dials a socket
 * in a fresh folder, and a `WirePeer` on the accepted side exchanges plain records with it. The
 * handshake can be left open for the test to answer, or completed with a fitting hello. Once
 * `answer` runs, it takes the messages from the peer's queue, so a test should not call `next`
 * beside it.
 */
import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { createServer, type Socket } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { onTestFinished } from 'vitest'
import type { ServiceEvent } from '../../domain/service/service-event'
import { createServiceClient } from '../service-client/service-client'
import { REQUIRED_CAPABILITIES } from '../wire/capabilities'
import { resolveProtocolSchemaPath } from '../wire/wire-message'
import { WirePeer, type WireRecord } from './wire-peer'

export const FIT_HELLO = {
  protocolMajor: 2,
  protocolMinor: 70,
  serviceId: 'service',
  serviceVersion: '0.5.70',
  os: 'linux',
  architecture: 'x86_64',
  capabilities: [...REQUIRED_CAPABILITIES],
}

/** For tests: a client on its way to a service that the test plays itself. Its hello waits for an answer. */
export async function startConnecting() {
  const folder = mkdtempSync(join(tmpdir(), 'quilfen-client-'))
  const socketPath = join(folder, 'service.sock')
  const server = createServer().listen(socketPath)
  await once(server, 'listening')

  const client = createServiceClient(resolveProtocolSchemaPath(), { attachmentId: 'here', deviceId: 'this' })
  const events: ServiceEvent[] = []
  client.on('event', event => events.push(event))
  // Not awaited: it waits for a hello that only the caller sends later.
  const connecting = client.connect(socketPath, '0.5.70')
  const [socket] = (await once(server, 'connection')) as [Socket]
  const service = new WirePeer(socket)
  onTestFinished(() => {
    client.close()
    socket.destroy()
    server.close()
    rmSync(folder, { recursive: true })
  })
  const clientHello = (await service.next())?.clientHello
  return { client, service, events, connecting, clientHello }
}

/** The same, after the handshake. */
export async function connect(...moreCapabilities: string[]) {
  const started = await startConnecting()
  const capabilities = [...REQUIRED_CAPABILITIES, ...moreCapabilities]
  // The later key wins, so this list replaces the one in `FIT_HELLO`.
  started.service.send({ serviceHello: { ...FIT_HELLO, capabilities } })
  return { ...started, identity: await started.connecting }
}

/** Answers every request by its operation. Returns the list of what was asked, which grows. */
export function answer(
  service: WirePeer,
  answers: Record<string, (fields: WireRecord) => WireRecord>,
): [operation: string, fields: WireRecord][] {
  const asked: [string, WireRecord][] = []
  const answerAll = async () => {
    for (let message = await service.next(); message; message = await service.next()) {
      // With these three taken out, the first key left names the operation: `{ requestId: 7, list:
      // {} }` is recorded as `['list', {}]`. An operation without an entry in `answers` gets a
      // response with just its `requestId`.
      const { requestId, attachmentId: _, idempotencyKey: __, ...body } = message.request
      const [operation, fields] = Object.entries<WireRecord>(body)[0]!
      asked.push([operation, fields])
      service.send({ response: { requestId, ...answers[operation]?.(fields) } })
    }
  }
  // Runs on in the background until the connection closes and `next` gives undefined.
  void answerAll()
  return asked
}
