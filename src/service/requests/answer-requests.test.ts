/*
 * Speaks to a test service over its socket, frame by frame, to check what a connection gets back:
 * an answer to each request of the schema, a hello even when it is refused, and the end of the
 * connection after bytes that make no sense. Each test starts a service of its own, and clients
 * from `connect` show how the rest of it fares.
 */
import { expect, test } from 'vitest'
import type { WirePeer, WireRecord } from '../../infrastructure/testing/wire-peer'
import { encodeFrame } from '../../infrastructure/wire/frame'
import { loadWireType, resolveProtocolSchemaPath } from '../../infrastructure/wire/wire-message'
import { connectPeer, startTestService } from '../testing/test-service'

const HELLO = { clientHello: { protocolMajor: 2, deviceId: 'd', capabilities: ['local-pty'] } }

test('every request of the schema is known and answered', async () => {
  const { paths } = await startTestService()
  const peer = await connectPeer(paths.socket)
  peer.send(HELLO)
  await peer.next()
  // The names come from the schema itself, so a request that is added there without a handler
  // fails here.
  const operations = loadWireType(resolveProtocolSchemaPath(), 'Request').oneofs.body!.oneof
  for (const operation of operations) {
    peer.send({ request: { requestId: operation, attachmentId: 'a', [operation]: {} } })
    let message: WireRecord | undefined
    // Events may arrive ahead of the response and are skipped.
    do message = await peer.next()
    while (message?.event)
    const response = message?.response
    expect(response.requestId).toBe(operation)
    // Any other error will do, since the bodies are empty.
    expect(response.error?.message).not.toBe('The request names nothing that this service knows.')
  }
})

test('a hello of another protocol is answered and remembered as refused', async () => {
  const { paths, connect } = await startTestService()
  const peer = await connectPeer(paths.socket)
  const clientHello = { protocolMajor: 3, deviceId: 'new', deviceName: 'tablet', capabilities: ['telepathy'] }
  peer.send({ clientHello })
  expect((await peer.next())?.serviceHello.protocolMajor).toBe(2)
  const { connectionAttempts } = await (await connect('other')).getSnapshot()
  // The newest comes first. The refused peer has not hung up, so it still counts as active.
  expect(connectionAttempts).toMatchObject([
    { deviceId: 'other', active: true, accepted: true, rejectionReason: '' },
    { deviceId: 'new', deviceName: 'tablet', active: true, accepted: false },
  ])
})

/**
 * These are functions because most frames are made by the peer, which exists only once the test
 * runs.
 */
const nonsense: [string, (peer: WirePeer) => Buffer][] = [
  ['a request before the hello', peer => peer.frame({ request: { requestId: 'r', getSnapshot: {} } })],
  ['an event', peer => Buffer.concat([peer.frame(HELLO), peer.frame({ event: { sequence: 1 } })])],
  ['a frame of another major', peer => Buffer.concat([peer.frame(HELLO), encodeFrame(Buffer.alloc(0), 3)])],
  ['a payload that is no message', () => encodeFrame(Buffer.from([0xff, 0xff, 0xff]))],
  ['no frame at all', () => Buffer.from('GET / HTTP/1.1\r\n\r\n')],
]

test.each(nonsense)('%s ends the connection, and no other', async (_, bytes) => {
  const { paths, connect } = await startTestService()
  const other = await connect('other')
  const peer = await connectPeer(paths.socket)
  peer.stream.write(bytes(peer))
  let last: WireRecord | undefined
  // Cases that begin with a valid hello get its answer first. After that, `undefined` means that
  // the stream has ended.
  do last = await peer.next()
  while (last?.serviceHello)
  expect(last).toBeUndefined()
  // This would fail if the first client had been cut off as well.
  await other.getServiceSettings()
})
