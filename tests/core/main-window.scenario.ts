/*
 * Drives the running application from outside, by keys, clicks, signals and scripts in its pages,
 * and checks how its windows share one home, ask before quitting and come back. The first tests
 * and the one about quitting share the application that `beforeAll` starts and run in the order
 * written, so its main window has to stay open until the quitting test ends it. The others launch
 * applications of their own.
 */
import { chmodSync, existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { beforeAll, expect, onTestFinished, test } from 'vitest'
import { LOOKS_UP_AFTER_MS } from '../../src/domain/typing-pause'
import type { DrivenApp } from '../driver'
import { connectedWindow } from '../driver/connected-window'
import type { DrivenWindow } from '../driver/driven-window'
import { lastPress } from '../driver/last-press'
import { chromiumProcesses } from '../driver/processes'
import { launchApp } from '../launch-app'

let app: DrivenApp
let window: DrivenWindow

beforeAll(async () => {
  app = await launchApp({ variables: { DISPLAY: ':0.0' } })
  window = await app.mainWindow()
})

test('a stroke that the page leaves alone comes back once, as a command', async () => {
  // The filter on `Key` codes keeps Control, Meta and Digit0 out of the list, so a stroke leaves
  // its letter, followed by the command if one comes back.
  await window.evaluate(`
    globalThis.seen = []
    quilfen.onAppCommandRequested(command => seen.push(command))
    quilfen.onAppearanceZoomRequested(() => seen.push('end'))
    addEventListener('keydown', event => /^Key/.test(event.code) && seen.push(event.code))
  `)
  // A key of the menu takes the same way through Chromium and the core, so it comes back last.
  const seen = async (stroke: string) => {
    await window.press(stroke)
    await window.press('Control+Digit0')
    await window.waitUntil('seen.includes("end")')
    // Emptying the array in place keeps it the one that the listeners push to, and the slice drops
    // the marker: `['KeyW', 'close-view', 'end']` gives the first two.
    return window.evaluate('seen.splice(0).slice(0, -1)')
  }
  // Behind the question of a first start, the page runs no command itself.
  await window.waitFor('dialog')
  expect(await seen('Meta+KeyW')).toEqual(['KeyW', 'close-view'])
  expect(await seen('Control+KeyW')).toEqual(['KeyW', 'close-view'])
  // As a terminal does, which sends the key to its program.
  await window.evaluate(
    'addEventListener("keydown", event => event.code === "KeyW" && event.preventDefault())',
  )
  expect(await seen('Control+KeyW')).toEqual(['KeyW'])

  // This press is not read out, so its entry would stand before that of the next one: two presses
  // in a row must give one command.
  await window.press('Alt+Meta')
  expect(await seen('Alt+Meta')).toEqual(['unified-search'])
})

test('files and folders open, but what the desktop would run is only shown in its folder', async () => {
  await connectedWindow(app)
  // The first three are what would be run: a file with the execute bit, a desktop entry, and one
  // whose content starts like a Windows program. The PDF opens despite its execute bit.
  for (const [name, mode, text] of [
    ['script', 0o755, ''],
    ['start.desktop', 0o644, ''],
    ['picture', 0o644, 'MZ'],
    ['notes.txt', 0o644, ''],
    ['on a USB stick.pdf', 0o755, ''],
  ] as const) {
    writeFileSync(join(app.home, name), text, { mode })
    await window.evaluate(`quilfen.openPathInDefaultApplication(${JSON.stringify(join(app.home, name))})`)
  }
  await window.evaluate(`quilfen.openPathInDefaultApplication(${JSON.stringify(join(app.home, '.config'))})`)
  await expect
    .poll(() => app.opened())
    .toEqual([
      ...[app.home, app.home, app.home],
      ...['notes.txt', 'on a USB stick.pdf', '.config'].map(name => join(app.home, name)),
    ])
})

test('a later start leaves the window to the first', async () => {
  const later = await launchApp({ home: app.home })
  expect(await later.exited).toBe(0)
  expect(await app.windows()).toHaveLength(1)
})

test('a later start on another display says where the window is', async () => {
  const sockets = '/tmp/.X11-unix'
  // `mkdirSync` returns a path only if it had to create something, so an existing folder keeps its
  // mode. The mode is set apart because the umask would cut it down.
  if (mkdirSync(sockets, { recursive: true })) chmodSync(sockets, 0o1777)
  const socket = join(sockets, `X${process.pid}`)
  writeFileSync(socket, '')
  onTestFinished(() => rmSync(socket))
  const later = await launchApp({ home: app.home, variables: { DISPLAY: `:${process.pid}` } })
  expect(await later.exited).toBe(1)
  expect(later.output).toBe('Quillfen Terminal is open on another display. Quit it there to open it here.\n')
})

test('a window that a program opens waits for a pause in typing, and the language is chosen once for both', async () => {
  const app = await launchApp()
  const first = await app.mainWindow()
  await first.press('KeyA')
  // One key every 200 ms leaves no pause; the awaited press before it makes sure that typing has
  // begun when the second start asks for its window.
  const typing = setInterval(() => void first.press('KeyA'), 200)
  await (await launchApp({ home: app.home, words: ['--new-window'] })).exited
  await sleep(1000)
  expect(await app.windows()).toHaveLength(1)
  clearInterval(typing)
  const [, second] = await app.windows(2)
  for (const window of [first, second!]) await window.waitFor('dialog h2', 'Choose your language')
  await first.click('dialog label', 'Deutsch')
  await first.click('dialog button', 'Weiter')
  await second!.waitFor('dialog h2', 'Quillfen-Dienst installieren')
})

test('the last window stays until the user has agreed to quit', async () => {
  // Asked twice, the application must still show one question, as the count of two windows below
  // confirms.
  await window.press('Control+KeyQ')
  await window.press('Control+KeyQ')
  const question = await openQuestion(app)
  await question.waitFor('h2', 'Quit Quillfen Terminal?')
  // Whoever types on has not seen it.
  await question.type('cd build\n')
  expect(await app.windows()).toHaveLength(2)
  await sleep(LOOKS_UP_AFTER_MS)
  // Enter now counts, and its answer is to stay: the question goes and the main window remains.
  await lastPress(question.press('Enter'))
  await expect.poll(() => app.windows()).toHaveLength(1)

  await window.pressCloseButton()
  await lastPress((await openQuestion(app)).click('button', 'Cancel'))
  await expect.poll(() => app.windows()).toHaveLength(1)

  await window.pressCloseButton()
  await lastPress((await openQuestion(app)).click('button', 'Quit'))
  expect(await app.exited).toBe(0)
})

test('a signal ends the application at once, and the next window opens where the last one was', async () => {
  const first = await launchApp()
  await (await first.mainWindow()).press('Control+KeyQ')
  await openQuestion(first)
  first.process.kill('SIGTERM')
  // 143 is 128 plus 15, the number of SIGTERM; the open question must not hold the exit back.
  expect(await first.exited).toBe(143)
  expect(first.output).toContain('SIGTERM')

  const file = join(first.home, '.config/Quilfen Terminal/window-state.json')
  const saved = JSON.parse(readFileSync(file, 'utf8'))
  expect(saved).toMatchObject({ width: 1440, height: 900 })
  // Width 1100 is taken over, but 639 comes back as 900, the height of the first start. From y 400
  // that would reach down to 1300, so on a lower screen the window has to move up.
  writeFileSync(file, JSON.stringify({ ...saved, y: 400, width: 1100, height: 639 }))
  await first.start()
  const next = await first.mainWindow()
  expect(await next.evaluate('[outerWidth, outerHeight]')).toEqual([1100, 900])
  await next.waitUntil('screenY + outerHeight <= screen.availHeight')

  // Its display has gone.
  first.process.kill('SIGTERM')
  await first.exited
  writeFileSync(file, JSON.stringify({ ...saved, x: 5000, y: 3000 }))
  await first.start()
  const lost = await first.mainWindow()
  await lost.waitUntil('screenX < screen.availWidth / 2 && screenY < screen.availHeight / 2')
})

test('a signal ends the application also while Chromium does not answer', async () => {
  const app = await launchApp()
  await expect.poll(() => chromiumProcesses(app.home)).not.toEqual([])
  process.kill(chromiumProcesses(app.home)[0]!.pid, 'SIGSTOP')
  // By then it listens to signals.
  await expect.poll(() => existsSync(join(app.home, '.config/Quilfen Terminal/drafts'))).toBe(true)
  app.process.kill('SIGTERM')
  // `exitCode` stays null if the signal itself kills the process, so 143 shows that the
  // application caught it and exited.
  await expect.poll(() => app.process.exitCode).toBe(143)
  // A stopped process does not act on SIGTERM until it is continued, so ending Chromium here takes
  // more than passing the signal on.
  await expect.poll(() => chromiumProcesses(app.home)).toEqual([])
})

async function openQuestion(app: DrivenApp): Promise<DrivenWindow> {
  const [, question] = await app.windows(2)
  return question!
}
