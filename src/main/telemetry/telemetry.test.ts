/*
 * Runs the real controller and store against a temporary file and a local HTTP server that stands
 * in for the analytics endpoint. Each test starts one or more controllers on the same file, as
 * successive starts of the application would, and then compares the events that arrived with the
 * record on disk. Events travel over real HTTP, so a test first awaits a shutdown or a change of
 * consent before it looks at them.
 */
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { gunzipSync } from 'node:zlib'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { TelemetryController } from './telemetry'
import { TelemetryStateStore } from './telemetry-state'

interface SentEvent {
  event: string
  distinct_id: string
  properties: Record<string, unknown>
}

const HOUR_MS = 3_600_000
const PLATFORM = { platform: process.platform, architecture: process.arch }

let folder: string
let file: string
let sent: SentEvent[]
let server: ReturnType<typeof createServer>
let controllers: TelemetryController[]

beforeEach(async () => {
  folder = mkdtempSync(join(tmpdir(), 'quillfen-telemetry-'))
  file = join(folder, 'telemetry.json')
  sent = []
  controllers = []
  // Keeps the events of each batch in one flat list, whether the body came gzipped or plain.
  server = createServer(async (request, response) => {
    const body = Buffer.concat(await request.toArray())
    const isPacked = request.headers['content-encoding'] === 'gzip'
    sent.push(...JSON.parse((isPacked ? gunzipSync(body) : body).toString()).batch)
    response.end('{}')
  })
  // Port 0 lets the system pick a free port, which startApplication reads back.
  await new Promise<void>(ready => server.listen(0, '127.0.0.1', ready))
})

afterEach(async () => {
  vi.useRealTimers()
  // The controllers go first, because their last events still need the server.
  await Promise.all(controllers.map(controller => controller.shutdown()))
  server.close()
  rmSync(folder, { recursive: true })
})

/**
 * Leaves the file alone, so a second call sees what the first one stored.
 */
function startApplication(version = '1.0.0', isConfigured = true): TelemetryController {
  const endpoint = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  const service = isConfigured ? { projectKey: `phc_${'a'.repeat(44)}`, endpoint } : undefined
  const controller = new TelemetryController(new TelemetryStateStore(file), service, {
    version,
    releaseChannel: 'stable',
  })
  controllers.push(controller)
  controller.start()
  return controller
}

const stored = () => JSON.parse(readFileSync(file, 'utf8'))
const names = () => sent.map(({ event }) => event)

test('only after a yes is it told that the application is in use, and by which version', async () => {
  const first = startApplication()
  expect(first.status()).toEqual({ consent: 'undecided', configured: true })
  expect(await first.setConsent(true)).toEqual({ consent: 'granted', configured: true })
  // Shutting down flushes the client, so everything captured has arrived by the next lines.
  await first.shutdown()
  const { installationId } = stored()
  expect(sent).toMatchObject([{ event: 'app_active', distinct_id: installationId }])
  // The library adds properties of its own under these prefixes; they are left out of the exact
  // comparison.
  const own = Object.entries(sent[0]!.properties).filter(([name]) => !/^\$(lib|geoip)/.test(name))
  expect(Object.fromEntries(own)).toEqual({
    app_version: '1.0.0',
    ...PLATFORM,
    release_channel: 'stable',
    $set: { current_app_version: '1.0.0', ...PLATFORM },
  })

  // Activity was recorded a moment ago, so none is due and even the new version is not told yet.
  await startApplication('2.0.0').shutdown()
  expect(names()).toEqual(['app_active'])
  // An old date makes activity due. The update from 1.0.0 to 2.0.0 is then reported ahead of the
  // activity.
  writeFileSync(file, JSON.stringify({ ...stored(), lastActiveAt: '2020-01-01T00:00:00.000Z' }))
  await startApplication('2.0.0').shutdown()
  expect(names()).toEqual(['app_active', 'app_updated', 'app_active'])
  expect(sent[1]!.properties).toMatchObject({ from_version: '1.0.0', to_version: '2.0.0' })
})

test('after a no nothing is sent, and a later yes keeps the id', async () => {
  const controller = startApplication()
  await controller.setConsent(false)
  expect(stored()).toMatchObject({ consent: 'denied', installationId: null, lastVersion: '1.0.0' })
  // Both are asked for at once but run in turn: the yes sends one event, then the no closes the
  // client and clears the time of activity.
  await Promise.all([controller.setConsent(true), controller.setConsent(false)])
  expect(names()).toEqual(['app_active'])
  const { installationId, lastActiveAt } = stored()
  expect(lastActiveAt).toBeNull()
  await startApplication().shutdown()
  expect(names()).toHaveLength(1)
  await controller.setConsent(true)
  expect(stored().installationId).toBe(installationId)

  const unconfigured = startApplication('1.0.0', false)
  expect(unconfigured.status()).toEqual({ consent: 'granted', configured: false })
})

test('a record that cannot be stored sends nothing twice', async () => {
  // setTimeout stays real, since the requests to the server still depend on it.
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] })
  const errors = vi.spyOn(console, 'error').mockImplementation(() => {})
  const controller = startApplication()
  await controller.setConsent(true)
  // A folder in the way of the unfinished file keeps every user from writing it, root included.
  mkdirSync(`${file}.tmp-${process.pid}`)
  writeFileSync(join(`${file}.tmp-${process.pid}`, 'kept'), '')
  // Of these 25 hourly checks one finds activity due. It sends the event, fails to store the time
  // and logs once; the three checks after it must stay silent.
  vi.advanceTimersByTime(25 * HOUR_MS)
  expect(errors).toHaveBeenCalledOnce()
  vi.advanceTimersByTime(3 * HOUR_MS)
  await controller.shutdown()
  expect(names()).toEqual(['app_active', 'app_active'])
  errors.mockRestore()
})

test.each([
  ['another notice', { noticeVersion: 2 }],
  ['no id', { installationId: null }],
  ['a damaged id', { installationId: 'a-b' }],
  ['no decision', { consent: 'maybe' }],
])('a record with %s counts as none', async (_name, damage) => {
  const controller = startApplication()
  await controller.setConsent(true)
  // No restart is needed, because the status is read from the file each time.
  writeFileSync(file, JSON.stringify({ ...stored(), ...damage }))
  expect(controller.status().consent).toBe('undecided')
})
