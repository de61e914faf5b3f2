/*
 * Drives a client against a scripted peer on the other end of its stream and checks what callers
 * get back and which events are published. A call to the client is mostly started without awaiting
 * it, because it settles only after the test has read the request from the peer and answered under
 * the same requestId. Published events gather in an array, in which "disconnected" marks the end
 * of a connection. Tests about deadlines fake the clock before they connect and then move it by
 * hand.
 */
import { randomBytes } from 'node:crypto'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { ServiceNotification } from '../../domain/notifications/service-notification'
import { connect, FIT_HELLO, startConnecting } from '../testing/scripted-service'
import type { WirePeer, WireRecord } from '../testing/wire-peer'
import { REQUIRED_CAPABILITIES } from '../wire/capabilities'
import { encodeFrame, MAX_PAYLOAD_LENGTH } from '../wire/frame'
import { FIRST_PIECE_BYTES } from './piece-size'

const stateChanged = (reason: string) => ({ event: { sequence: 1, stateChanged: { reason } } })

/**
 * Answers the client's next message under its own requestId and returns the request, so that a
 * test can also check which operation was asked for. That message has to be a whole request: a
 * receipt or a part must be taken with next() first.
 */
async function reply(service: WirePeer, response: WireRecord) {
  const message = await service.next()
  service.send({ response: { requestId: message!.request.requestId, ...response } })
  return message!.request
}

/**
 * Has to run before the client connects, or its timers would be set on the real clock.
 * setImmediate stays real, so streams still deliver while the timers stand still.
 */
function fakeClock() {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date', 'performance'] })
  onTestFinished(() => void vi.useRealTimers())
  // After much work the client pauses, which would never end by this clock.
  const cpuUsage = vi.spyOn(process, 'cpuUsage').mockReturnValue({ user: 0, system: 0 })
  onTestFinished(() => cpuUsage.mockRestore())
}

// acceptHello compares the major and looks for the required capabilities. It ignores the minor and
// keeps names beyond the required ones.
test('a service of another minor that can do more is accepted', async () => {
  const { client, clientHello, identity } = await connect('dropped-file-folder-v1')
  expect(clientHello).toMatchObject({
    protocolMajor: 2,
    protocolMinor: 68,
    deviceId: 'this',
    capabilities: REQUIRED_CAPABILITIES,
  })
  expect(identity.serviceId).toBe('service')
  expect(client.capabilities).toContain('dropped-file-folder-v1')
  // Refused before a socket is created, so the path is never tried.
  await expect(client.connect('/anywhere', '0.5.70')).rejects.toThrow('already open')
})

test.each([
  [
    'lacks two capabilities',
    { capabilities: REQUIRED_CAPABILITIES.slice(0, -2) },
    'Service protocol mismatch: workflows-v1, notifications-v1.',
  ],
  ['has another major', { protocolMajor: 3 }, 'Service protocol mismatch.'],
])('a service that %s is refused, and what it sends reaches nobody', async (_, unfit, message) => {
  const { connecting, service, events } = await startConnecting()
  // The event follows right behind the unfit hello. By then the client has let go of the stream,
  // and its listener drops whatever still comes from it.
  service.send({ serviceHello: { ...FIT_HELLO, ...unfit } }, stateChanged('STATE_CHANGED'))
  await expect(connecting).rejects.toThrow(message)
  expect(await service.next()).toBeUndefined()
  // Not even "disconnected" is published: a refused hello goes through release, which only rejects
  // the waiting connect call.
  expect(events).toEqual([])
})

test('a silent service is given up after 10 s', async () => {
  fakeClock()
  const { client, connecting, events } = await startConnecting()
  // The expectation is attached before the clock moves, or the rejection would come while nobody
  // handles it.
  const refused = expect(connecting).rejects.toThrow('Service handshake timed out.')
  // Before the hello is accepted there is no health check to run, so even a forced one settles at
  // once and sends nothing.
  await client.checkHealth(true)
  await vi.advanceTimersByTimeAsync(10_000)
  await refused
  expect(events).toEqual([{ kind: 'disconnected', reason: 'Service handshake timed out.' }])
})

test('replies find their requests in any order, and errors carry the code of the service', async () => {
  const { client, service } = await connect()
  const renamed = client.renameWorkspace('w', 'Name')
  const split = client.splitPane('p', 'DOWN', '3')
  const closed = client.closePane('p', '3', 'token')
  const asked = [await service.next(), await service.next(), await service.next()].map(m => m!.request)
  // Each mutation gets a random key of its own.
  expect(new Set(asked.map(({ idempotencyKey }) => idempotencyKey)).size).toBe(3)
  // Sent in reverse, with an unknown id first, which is dropped. An error counts only if it has a
  // message, so the close succeeds despite its code. The rename gets neither error nor body and
  // fails in responseBody.
  service.send(
    { response: { requestId: 'unknown', workspace: { id: 'other' } } },
    { response: { requestId: asked[2].requestId, error: { code: 'IGNORED' } } },
    { response: { requestId: asked[1].requestId, error: { code: 'STALE_ENTITY_VERSION', message: 'Old.' } } },
    { response: { requestId: asked[0].requestId } },
  )
  await expect(split).rejects.toMatchObject({ name: 'STALE_ENTITY_VERSION', message: 'Old.' })
  await expect(renamed).rejects.toThrow('Service response is missing workspace.')
  expect(await closed).toBeUndefined()
})

test('names and lists without end are cut, but no content, no record and no folder', async () => {
  const { client, service } = await connect()
  const endless = 'x'.repeat(100_000)
  const renamed = client.renameWorkspace('w', 'Name')
  await reply(service, { workspace: { id: 'w', label: endless, rootPath: endless } })
  const { label, rootPath } = await renamed
  expect([label.length, rootPath.length]).toEqual([1000, 5000])
  const settings = client.getAgentSettings()
  await reply(service, { agentSettings: { codexResumeCommand: endless } })
  expect((await settings).codexResumeCommand).toHaveLength(70_000)
  // Two entries are asked for and three are sent; two arrive, with their texts cut to 1000.
  const history = client.listAgentHistory('w', 2, 'workspace', '')
  const entry = { sessionId: endless, lastPrompt: endless }
  await reply(service, { agentHistoryListing: { entries: Array(3).fill(entry) } })
  const lengths = (await history).entries.map(each => [each.sessionId.length, each.lastPrompt.length])
  expect(lengths).toEqual(Array(2).fill([1000, 1000]))
  const review = client.getBrowserReview('b', 1)
  await reply(service, { browserReviewJson: endless })
  expect(await review).toBe(endless)
  const listed = client.listNotifications()
  const notification = { id: endless, source: endless, title: endless, body: endless, createdAt: '' }
  await reply(service, { notificationJson: JSON.stringify({ notifications: [notification] }) })
  const [{ id, source, title, body }] = (await listed) as [ServiceNotification]
  expect([id, source, title, body].map(text => text.length)).toEqual([1000, 1000, 1000, 10_000])
  const checked = client.workflow('validate')
  const graph = Array(400).fill({ needs: Array(400).fill('step') })
  await reply(service, { workflowJson: JSON.stringify({ graph }) })
  // Both levels are cut from 400 to 200, which leaves 200 * 200 = 40,000 names.
  expect((await checked).graph.flatMap(({ needs }) => needs)).toHaveLength(200 * 200)
  const file = client.openFile('/a')
  await reply(service, { fileContent: { revision: '1', size: '100000', content: Buffer.from(endless) } })
  expect((await file).content).toHaveLength(100_000)
  const usage = client.getUsageSnapshot(30, 'cached')
  await reply(service, {
    usageSnapshot: { providers: Array(200).fill({ limitWindows: Array(100).fill({}) }) },
  })
  // Of 200 * 100 = 20,000 windows 9800 stay, which makes 10,000 records together with the 200
  // providers. The folder below keeps all of its 20,000 entries.
  expect((await usage).providers.flatMap(({ limitWindows }) => limitWindows)).toHaveLength(9800)
  const folder = client.listDirectory('/')
  await reply(service, { directoryListing: { entries: Array(20_000).fill({ name: 'a' }) } })
  expect((await folder).entries).toHaveLength(20_000)
})

test('one missed deadline ends the connection for every request', async () => {
  fakeClock()
  const { client, events } = await connect()
  const copied = expect(client.copyFile('/a', '/b')).rejects.toThrow('Service request timed out.')
  await vi.advanceTimersByTimeAsync(5_000)
  const listed = expect(client.listDirectory('/')).rejects.toThrow('Service request timed out.')
  await vi.advanceTimersByTimeAsync(30_000)
  await Promise.all([copied, listed])
  // Whichever deadline passes first, disconnect fails everything that is pending with the same
  // error and clears the other timers. So the listing, asked for 5 s later, ends with the copy,
  // and there is one event, not two.
  expect(events).toEqual([{ kind: 'disconnected', reason: 'Service request timed out.' }])
  await expect(client.getSnapshot()).rejects.toThrow('Service is disconnected.')
})

test('a save that does not fit into a frame fails alone', async () => {
  const { client, service } = await connect()
  // The content alone is as long as a payload may be, so the fields around it make it too long. A
  // request is registered only after it was sent, so this one leaves no timer behind and the next
  // save passes on the same stream.
  await expect(client.saveFile('/a', '1', new Uint8Array(MAX_PAYLOAD_LENGTH))).rejects.toThrow(
    'Control payload exceeds the 16 MiB limit.',
  )
  const saved = client.saveFile('/a', '1', new Uint8Array(5))
  await reply(service, { saveFileResult: { revision: '2' } })
  expect(await saved).toEqual({ conflict: false, confirmationToken: '', revision: '2', resolvedPath: '' })
})

test('events are the same byte by byte and all in one piece', async () => {
  const { service, events } = await connect()
  const stream = Buffer.concat(['one', 'two', 'three'].map(reason => service.frame(stateChanged(reason))))
  service.stream.write(stream)
  for (const byte of stream) {
    service.stream.write(Buffer.of(byte))
    // Gives the stream a turn after every byte, so that the bytes can arrive as chunks of their
    // own and the reader has to put header and payload together.
    await new Promise(setImmediate)
  }
  await vi.waitFor(() => expect(events).toHaveLength(6))
  expect(events.slice(3)).toEqual(events.slice(0, 3))
  // The sequence was sent as the number 1 and is published as text.
  expect(events[2]).toEqual({ kind: 'stateChanged', sequence: '1', reason: 'three' })
})

const frame = (fields: WireRecord) => ({ event: { terminalFrame: fields } })
/**
 * Each row has a title, the bytes to send and a part of the expected reason. The disks are one
 * more than allowed: each empty record takes one from 500,000, so the last leaves -1.
 */
const broken: [string, (service: WirePeer) => Buffer, string][] = [
  ['a bad header', () => Buffer.alloc(16), 'Invalid Quillfen frame magic.'],
  ['bytes that are no message', () => encodeFrame(Buffer.from([0x0a, 0x05])), 'index out of range'],
  [
    'a list that would fill the memory',
    service => service.frame({ response: { systemDetails: { disks: Array(500_001).fill({}) } } }),
    'The machine has sent a list without end.',
  ],
  [
    'a record that would fill the memory',
    service =>
      service.frame({ event: { notification: { notificationJson: `["[,",${'[],'.repeat(250_000)}0]` } } }),
    'The machine has sent a list without end.',
  ],
  [
    'a layout that would fill the memory',
    service => {
      // A text within a record that is itself a text: valuesIn has to parse the outer one and
      // count again in every field whose name ends in "Json".
      const layoutJson = `{"groups":[${'[],'.repeat(250_000)}0]}`
      return service.frame({
        response: { snapshot: { workbenchViewsJson: [JSON.stringify({ layoutJson })] } },
      })
    },
    'The machine has sent a list without end.',
  ],
  [
    'a row patch without a line',
    service => service.frame(frame({ rowPatches: [{ row: 1 }] })),
    'Service returned an invalid terminal row.',
  ],
  [
    'a run without a style',
    service =>
      service.frame(frame({ columns: 1, rowPatches: [{ row: 1, line: { runs: [{ text: 'a' }] } }] })),
    'Service returned an invalid terminal cell run.',
  ],
  ['what a subscriber cannot take', service => service.frame(stateChanged('POISON')), 'No such window.'],
]

test.each(broken)('%s ends the connection', async (_, bytes, reason) => {
  const { client, service, events } = await connect()
  // Emitting happens inside the listener's try block, so an error thrown by a subscriber ends the
  // connection like unreadable bytes do. The check of the kind keeps this subscriber from throwing
  // again at the "disconnected" event.
  client.on('event', event => {
    if (event.kind === 'stateChanged' && event.reason === 'POISON') throw new Error('No such window.')
  })
  const waiting = expect(client.getSnapshot()).rejects.toThrow(reason)
  // The second event comes in the same write and must not be published any more, so "disconnected"
  // has to stay the last one.
  service.stream.write(Buffer.concat([bytes(service), service.frame(stateChanged('BEHIND'))]))
  await waiting
  expect(events.at(-1)).toEqual({ kind: 'disconnected', reason: expect.stringContaining(reason) })
})

test('a machine whose news take long to read has to wait, so that others get their turn', async () => {
  fakeClock()
  const { client, service, events } = await connect()
  const readAt: number[] = []
  let used = 0
  const usage = vi.spyOn(process, 'cpuUsage')
  onTestFinished(() => usage.mockRestore())
  // Mimics both uses of cpuUsage: without an argument the total, with an earlier reading the
  // difference. The unit is microseconds, so each event below costs 1.1 s of work.
  usage.mockImplementation(before => ({ user: used - (before?.user ?? 0), system: 0 }))
  client.on('event', () => {
    used += 1_100_000
    readAt.push(performance.now())
  })
  for (const place of [1, 2, 3]) {
    service.send(stateChanged('STATE_CHANGED'))
    // With faked timers, waitFor itself moves the clock on at each attempt, which is what lets a
    // paused stream resume.
    await vi.waitFor(() => expect(events).toHaveLength(place))
  }
  const [first, second, third] = readAt as [number, number, number]
  expect(second - first).toBeLessThan(500)
  // The first 1.1 s of work delays the next event by less than 500 ms. After the second the stream
  // is paused, and the third event waits there.
  expect(third - second).toBeGreaterThan(700)
})

test('a service that takes receipts hears what has arrived, but not after every key', async () => {
  const { service } = await connect('event-receipts-v1')
  // Sent as soon as the hello is accepted, without a sequence, which reads as 0.
  expect(await service.next()).toMatchObject({ eventReceipt: { sequence: '0' } })
  // The index is the sequence. Events 0 and 1 stay below 4096 bytes together, 2 passes that and is
  // confirmed, and the sum starts again at 0. Event 3 is short, so the next receipt is for 4.
  for (const [sequence, length] of [1, 10, 5000, 10, 5000].entries()) {
    service.send({ event: { sequence, stateChanged: { reason: 'x'.repeat(length) } } })
  }
  expect(await service.next()).toMatchObject({ eventReceipt: { sequence: '2' } })
  expect(await service.next()).toMatchObject({ eventReceipt: { sequence: '4' } })
})

test('a service that goes away ends every request', async () => {
  const { client, service, events } = await connect()
  const waiting = [client.getSnapshot(), client.getSystemMetrics()]
  const ended = Promise.allSettled(waiting)
  service.stream.end()
  const reason = 'Service connection ended.'
  expect(await ended).toMatchObject([{ reason: { message: reason } }, { reason: { message: reason } }])
  // The stream may also tell that it closed, but by then it is no longer the client's stream, so
  // only its end is published.
  expect(events).toEqual([{ kind: 'disconnected', reason }])
})

test('closing is silent, and the lost network is not', async () => {
  const first = await connect()
  const waiting = expect(first.client.getSnapshot()).rejects.toThrow('Service connection closed.')
  first.client.close()
  await waiting
  // Leaves the destroyed stream time to tell that it closed, which must not be published either.
  await new Promise(setImmediate)
  expect(first.events).toEqual([])

  const second = await connect()
  second.client.abandonOffline()
  // The second call finds no stream and publishes nothing.
  second.client.abandonOffline()
  expect(second.events).toEqual([{ kind: 'disconnected', reason: 'The network is offline.' }])
})

test('a connection without replies is probed after 15 s, whatever events come and the clock says', async () => {
  fakeClock()
  const { client, service, events } = await connect()
  await vi.advanceTimersByTimeAsync(10_000)
  const asked = client.getSystemMetrics()
  await reply(service, { systemMetrics: {} })
  await asked
  // Only the date jumps back; the wait for the probe must not depend on it.
  vi.setSystemTime(0)
  await vi.advanceTimersByTimeAsync(14_000)
  // Arrives 14 s after the last reply. Only replies are noted by the health check, so the probe is
  // still due at 15 s.
  service.send(stateChanged('STATE_CHANGED'))
  await vi.waitFor(() => expect(events).toHaveLength(1))
  await vi.advanceTimersByTimeAsync(1_000)
  expect(await reply(service, { error: { message: 'Busy.' } })).toHaveProperty('getServiceSettings')
  await vi.waitFor(() => expect(events.at(-1)).toEqual({ kind: 'disconnected', reason: 'Busy.' }))
})

test('a machine whose message never ends is given up after ten minutes', async () => {
  fakeClock()
  const { service, events } = await connect()
  const endless = encodeFrame(Buffer.alloc(1000))
  let written = 0
  while (events.length === 0 && written < endless.length) {
    // The arguments are evaluated from left to right, so this writes exactly one byte and moves
    // on.
    service.stream.write(endless.subarray(written, ++written))
    await new Promise(setImmediate)
    await vi.advanceTimersByTimeAsync(3000)
  }
  expect(events).toEqual([{ kind: 'disconnected', reason: 'Service request timed out.' }])
  // No caller waits here, so the request that times out is the health probe. Every byte within a
  // message restarts its timer until it is ten minutes old. At 3 s a byte that takes about 200
  // bytes, far fewer than the frame has.
  expect(Math.round((written * 3) / 60)).toBe(10)
})

test('probes are shared unless a caller needs an earlier verdict', async () => {
  fakeClock()
  const { client, service } = await connect()
  // Settles although nobody answers: so soon after connecting, an unforced check needs no probe.
  await client.checkHealth()
  await vi.advanceTimersByTimeAsync(6_000)
  // The first two share one probe. The third wants its verdict within 4 s and gets a probe of its
  // own, while the forced one below, without a shorter limit, joins in. Hence two replies for four
  // checks.
  const checks = [client.checkHealth(), client.checkHealth(), client.checkHealth(true, 4_000)]
  checks.push(client.checkHealth(true))
  await reply(service, { serviceSettings: {} })
  await reply(service, { serviceSettings: {} })
  await Promise.all(checks)
  const metrics = client.getSystemMetrics()
  // That the next message is the request for metrics shows that no third probe was sent.
  expect(await reply(service, { systemMetrics: {} })).toHaveProperty('getSystemMetrics')
  await metrics
})

test('a long request goes in parts, and others pass between them', async () => {
  const { client, service } = await connect('request-parts-v1')
  // Must be longer than the 260 KiB that request sends whole, and random bytes are easy to find
  // again at the end.
  const image = randomBytes(300 * 1024)
  // How quickly a line brings something does not tell how quickly it takes something.
  const opening = client.openFile('/a')
  await reply(service, { fileContent: { content: image } })
  await opening
  const pasting = client.pasteClipboardImage('p', '1', 'png', image)
  const health = client.checkHealth(true)
  const parts: WireRecord[] = []
  while (!parts.at(-1)?.isLast) {
    parts.push((await service.next())!.requestPart)
    // The second part is sent only after the first was answered, so the probe passes in between.
    if (parts.length === 1) expect(await reply(service, {})).toHaveProperty('getServiceSettings')
    // All parts carry the requestId of the whole request, and each needs an answer before the next
    // one goes.
    service.send({ response: { requestId: parts[0]!.requestId } })
  }
  await Promise.all([pasting, health])
  // Still the first size, although the file came quickly: what is read and what is sent are
  // measured apart.
  expect(parts[0]!.content).toHaveLength(FIRST_PIECE_BYTES)
  // The parts are slices of the encoded request, so the image is found in one run once they are
  // joined.
  expect(Buffer.concat(parts.map(({ content }) => content)).includes(image)).toBe(true)
})
