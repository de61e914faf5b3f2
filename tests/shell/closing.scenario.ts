/*
 * Checks when a window may close and when the application has to be asked first. Each test
 * launches its own application, since closing windows may end it. The tests press the close button
 * or have Chromium close a window unasked, then read the core's questions from app.output and
 * count the windows that remain. Pages take part through beforeunload, where preventDefault stands
 * for unsaved work.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { call, launchTestApp } from './test-app'

test('the last window stays until the application may quit', async () => {
  const app = await launchTestApp()
  const window = await app.mainWindow()
  await window.pressCloseButton()
  // The question alone closes nothing: the window is still there afterwards, and a second press
  // asks again, now with one page that reports unsaved work.
  await expect.poll(() => app.output).toContain('may quit? unsaved: 0')
  expect(await app.windows()).toHaveLength(1)

  await window.evaluate(`addEventListener('beforeunload', event => event.preventDefault())`)
  await window.pressCloseButton()
  await expect.poll(() => app.output).toContain('may quit? unsaved: 1')

  await call(window, 'place', 40, 50, 800, 600)
  // The page has to see its new place and size before the window closes, because last-box.json is
  // compared with exactly these numbers.
  await window.waitUntil('screenX === 40 && outerWidth === 800')
  await call(window, 'allowQuit')
  await window.pressCloseButton()
  expect(await app.exited).toBe(0)
  const lastBox = readFileSync(join(app.home, '.config/Quilfen Terminal/last-box.json'), 'utf8')
  expect(JSON.parse(lastBox)).toEqual({ x: 40, y: 50, width: 800, height: 600 })
})

test('the last window comes back when Chromium has closed it unasked', async () => {
  const app = await launchTestApp()
  const window = await app.mainWindow()
  await call(window, 'openWindow')
  const [, second] = await app.windows(2)
  // With another window left, this one goes without a question. The same close on the last window
  // asks whether the application may quit, and a working window takes its place.
  await second!.closeUnasked()
  await expect.poll(() => app.windows()).toHaveLength(1)
  expect(app.output).not.toContain('may quit?')

  await window.closeUnasked()
  await expect.poll(() => app.output).toContain('may quit?')
  const returned = await app.mainWindow()
  expect(await call(returned, 'echo', 'again')).toEqual(['again'])
})

test('another window closes at once, unless it holds unsaved work', async () => {
  const app = await launchTestApp()
  const first = await app.mainWindow()
  await call(first, 'openWindow')
  // The handler keeps the page busy for 800 ms and then objects, so the window must survive both
  // the delay and the close, and 'may close?' appears instead of 'may quit?'.
  const [, second] = await app.windows(2)
  // On a busy computer the answer takes a while.
  await second!.evaluate(`addEventListener('beforeunload', event => {
    for (const end = performance.now() + 800; performance.now() < end; );
    event.preventDefault()
  })`)
  await second!.pressCloseButton()
  await expect.poll(() => app.output).toContain('may close?')
  expect(await app.windows()).toHaveLength(2)

  // The first window has no such handler and closes at once. The second one is still open, so this
  // is no reason to ask about quitting.
  await first.pressCloseButton()
  await expect.poll(() => app.windows()).toHaveLength(1)
  expect(app.output).not.toContain('may quit?')
})

test('of two windows that are closed together, one stays until the application may quit', async () => {
  const app = await launchTestApp()
  await call(await app.mainWindow(), 'openWindow')
  const windows = await app.windows(2)
  for (const window of windows) {
    await window.evaluate(`addEventListener('beforeunload', () => {
      for (const end = performance.now() + 800; performance.now() < end; );
    })`)
  }
  // Both buttons are pressed without waiting in between. While the pages are busy for 800 ms,
  // neither window has gone yet, so neither is the last one at the time of its press.
  await Promise.all(windows.map(window => window.pressCloseButton()))
  await expect.poll(() => app.output).toContain('may quit?')
  // Chromium closes a window that takes too long to answer, and the last one comes back.
  expect(await app.windows(1)).toHaveLength(1)
})
