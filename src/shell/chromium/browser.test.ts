/*
 * Tests how long `startBrowser` waits for a slow Chromium, with fake timers and a mocked process
 * that never ends by itself. What the browser code sends is collected in `sent`, so a test decides
 * when, or whether, an answer comes.
 */
import { existsSync, mkdirSync, mkdtempSync, rmSync, symlinkSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { browserSession, startBrowser } from './browser'
import { profileFolder, setDataFolder } from './profile'
import { Protocol } from './protocol'
import type { ChromiumProcess, ChromiumSettings } from './start-chromium'

const sent: string[] = []
const protocol = new Protocol(text => sent.push(text))

// No real one takes a minute, or leaves the disk as it is.
vi.mock('./start-chromium', () => ({
  startChromium: (): ChromiumProcess => ({
    protocol,
    ended: new Promise(() => {}),
    hasFailed: () => false,
    kill() {},
  }),
}))

function start(): void {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const folder = mkdtempSync(join(tmpdir(), 'data-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  setDataFolder(folder)
  mkdirSync(profileFolder())
  startBrowser({} as ChromiumSettings, userAgent => ({ userAgent, brands: [] }))
}

test('Chromium is waited for on a slow disk', async () => {
  start()
  await vi.advanceTimersByTimeAsync(120_000)
  const result = { product: 'Chrome/1', userAgent: '' }
  // One result serves all commands: the version query finds its two fields, and the query for the
  // installed app only needs to succeed, so nothing is installed.
  for (const text of sent) protocol.receive(JSON.stringify({ id: JSON.parse(text).id, result }))
  expect(await browserSession()).toBe(protocol.browser)
})

test.skipIf(!existsSync('/dev/full'))('Chromium is not waited for on a full disk', async () => {
  start()
  // On Linux, writing to `/dev/full` fails as on a disk without space.
  symlinkSync('/dev/full', join(profileFolder(), 'room'))
  await vi.advanceTimersByTimeAsync(30_000)
  await expect(browserSession()).rejects.toThrow('Chromium could not be started. No space left on the disk')
})
