/*
 * Checks that the application survives the loss of its parts: the browser process, the process of
 * a page or site, the core itself, or the moment in which a second start meets the first. Each
 * test launches its own application, and some launch a second one on the same home folder to make
 * the two meet. Processes are found by that home folder, ended by signals, and the result is read
 * from windows, output and exit codes.
 */
import { rmSync, symlinkSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { expect, test } from 'vitest'
import type { DrivenApp } from '../driver'
import { PROFILE } from '../driver/installed-pages'
import { chromiumProcesses } from '../driver/processes'
import { call, launchTestApp } from './test-app'

test('Chromium comes back with its windows however often somebody ends it, and once when it fails', async () => {
  const app = await launchTestApp()
  const window = await app.mainWindow()
  await call(window, 'openWindow')
  await app.windows(2)
  // Returns as soon as the old process is no longer found, which may be before the new one runs or
  // has its windows. The calls to app.windows in between set how far the return has come before
  // the next blow.
  const end = async (signal: NodeJS.Signals) => {
    const chromium = chromiumOf(app)!
    process.kill(chromium, signal)
    await expect.poll(() => chromiumOf(app)).not.toBe(chromium)
  }
  await end('SIGSEGV')
  await app.windows(2)
  await end('SIGTERM')
  // While its windows are still coming up.
  await app.windows(1)
  await end('SIGKILL')
  const [reopened] = await app.windows(2)
  expect(await call(reopened!, 'echo', 'again')).toEqual(['again'])
  expect(await app.windows()).toHaveLength(2)

  // SIGTERM and SIGKILL count as somebody ending Chromium, SIGSEGV as a failure. This is the
  // second failure after the one at the start, so the application gives up with exit code 1.
  await end('SIGSEGV')
  expect(await app.exited).toBe(1)
  expect(app.output).toContain('Chromium has ended twice within a minute.')
})

test('crashed pages are loaded again, each of them once', async () => {
  const app = await launchTestApp()
  await call(await app.mainWindow(), 'openWindow')
  const windows = await app.windows(2)
  for (const window of windows) {
    await window.crash()
    await window.waitFor('#field')
    expect(await call(window, 'echo', 'again')).toEqual(['again'])
  }
  // Crashes are counted by window: one in each was repaired, and the second in the same window
  // ends the application.
  await windows[0]!.crash()
  expect(await app.exited).toBe(1)
})

test('a window comes up although Escape has stopped its load', async () => {
  const app = await launchTestApp()
  const window = await app.mainWindow()
  // Both windows share this storage. The first has already run page.js, so the flag meets the
  // second one, which deletes it and stops its own load.
  await window.evaluate('localStorage.isToStop = true')
  await call(window, 'openWindow')
  const [, second] = await app.windows(2)
  await second!.waitFor('#field')
})

test('a site that dies while it asks its user something can be loaded again', async () => {
  const app = await launchTestApp()
  const window = await app.mainWindow()
  const pages = () => chromiumProcesses(app.home).filter(({ command }) => command.includes('--type=renderer'))
  // The renderers that run before the site opens are remembered, so that the kill below hits the
  // site's process and spares the main window.
  const others = pages().map(({ pid }) => pid)
  const site = await call<number>(window, 'openSite', 'persist:one')
  const load = (html: string) => call(window, 'site', site, 'load', `data:text/html,${html}`)
  const state = () => call(window, 'siteState', site)
  // The load is not awaited, because the alert holds the page until somebody answers it.
  void load(`<script>alert('Well?')</script>`)
  await expect.poll(state).toMatchObject({ dialog: true })
  for (const { pid } of pages()) if (!others.includes(pid)) process.kill(pid, 'SIGKILL')
  await expect.poll(state).toMatchObject({ dialog: false })
  await load('<title>Afterwards</title>')
  expect(await state()).toMatchObject({ title: 'Afterwards' })
})

test('Chromium ends with a killed core, and the next start works, also when the computer has another name by then', async () => {
  const app = await launchTestApp()
  await app.mainWindow()
  app.kill()
  await expect.poll(() => chromiumOf(app), { timeout: 2000 }).toBeUndefined()
  // Chromium's lock is a link whose target names the computer and the process that hold the
  // profile. One with another computer's name looks as if the profile were in use elsewhere, and
  // must not prevent the start.
  const lock = join(app.home, PROFILE, 'SingletonLock')
  rmSync(lock, { force: true })
  symlinkSync('former-name-1234', lock)
  await app.start()
  await app.mainWindow()
})

test('a later start hands its words over and leaves, however busy the first one is', async () => {
  const app = await launchTestApp()
  await app.mainWindow()
  // The stopped process cannot answer the later start for seven seconds. The later one must
  // neither give up nor open windows of its own, but wait, hand over its words and exit with 0.
  app.process.kill('SIGSTOP')
  const later = await launchTestApp({ home: app.home, words: ['/tmp/a b'] })
  await sleep(7000)
  app.process.kill('SIGCONT')
  expect(await later.exited).toBe(0)
  await expect.poll(() => app.output).toContain('later start: /tmp/a b')
})

test('a start while the application quits opens it anew', async () => {
  const app = await launchTestApp()
  const window = await app.mainWindow()
  // The request is not awaited, since the application is to be still quitting when the next start
  // comes.
  await window.evaluate(`void pageShell.ask('shell', 'quitSlowly')`)
  await expect.poll(() => app.output).toContain('may quit?')
  const next = await launchTestApp({ home: app.home })
  await next.mainWindow()
  // The exit code is read without waiting: once the new start has its window, the old process must
  // have ended.
  expect(app.process.exitCode).toBe(0)
})

test('a start while the application tries in vain to come back opens it anew', async () => {
  const app = await launchTestApp()
  // Without a display, a new Chromium cannot come up, so the first application is still trying
  // when the second starts. Its exit code 1 tells this failure from an ordinary quit.
  await call(await app.mainWindow(), 'loseDisplay')
  process.kill(chromiumOf(app)!, 'SIGKILL')
  await expect.poll(() => app.output).toContain('Chromium has ended.')
  const next = await launchTestApp({ home: app.home })
  await next.mainWindow()
  expect(app.process.exitCode).toBe(1)
})

/** The browser's own process; its children have a type. */
function chromiumOf({ home }: DrivenApp): number | undefined {
  // Gives undefined while no browser process runs for this home, which the test of the killed core
  // waits for.
  return chromiumProcesses(home).find(({ command }) => !command.includes('--type='))?.pid
}
