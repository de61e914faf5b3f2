/*
 * Checks what the mouse does in a terminal: reports to programs, selections, the wheel and the
 * divider between panes. All tests share one window, made wide with a small font, and the set-up
 * wraps functions that the page calls in order to count inputs and resizes and to record scrolls.
 * Tests set these counters to zero where earlier ones would disturb them. The split comes late in
 * the file because it halves the terminal, while the click test needs column 199.
 */
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { beforeAll, expect, test } from 'vitest'
import type { DrivenApp } from '../driver'
import type { DrivenWindow } from '../driver/driven-window'
import { launchApp } from '../launch-app'
import { cellAt, terminalWindow } from './terminal-window'

let app: DrivenApp
let window: DrivenWindow

beforeAll(async () => {
  app = await launchApp()
  window = await terminalWindow(app)
  // More columns than the old mouse reports could name.
  await window.evaluate(`(async () => {
    const preferences = await quilfen.getAppPreferences()
    await quilfen.setAppPreferences({ ...preferences, terminalFontSize: 10, leftSidebarOpen: false, fileSidebarOpen: false })
  })()`)
  // The new preferences take effect some time later, and the tests need the terminal at its full
  // width.
  await window.waitUntil(
    'quilfen.getSnapshot().then(({ temporaryTabs }) => temporaryTabs[0].panes[0].columns > 200)',
  )
  await window.evaluate(`{
    const { sendInput, scrollTerminal, resizeTerminals, resizeSplit } = quilfen
    globalThis.inputs = 0
    quilfen.sendInput = (...words) => (inputs++, sendInput(...words))
    globalThis.scrolls = []
    globalThis.answered = Promise.resolve()
    quilfen.scrollTerminal = async (paneId, rows) => {
      scrolls.push(rows)
      await answered
      return scrollTerminal(paneId, rows)
    }
    globalThis.resizes = 0
    quilfen.resizeTerminals = size => (resizes++, resizeTerminals(size))
    quilfen.resizeSplit = size => (resizes++, resizeSplit(size))
  }`)
})

// The cell at column 199 and row 5, counted from zero, is 200 and 6 in a report. The older
// encoding adds 32 to each number and sends it as one byte: 200 becomes 0xe8 and 6 becomes "&". A
// press of button 0 is a space there, and a release, which is 3, is "#".
test.each([
  ['sgr', '1000;1006', '\x1b[<0;200;6M\x1b[<0;200;6m'],
  ['legacy', '1000', '\x1b[M \xe8&\x1b[M#\xe8&'],
])('a program learns of a click in its encoding: %s', async (name, modes, report) => {
  const path = join(app.home, name)
  // Raw mode hands over each byte as it comes, without waiting for a line. dd ends after exactly
  // as many bytes as the report has, 22 or 12, and the terminal is then set back for the next
  // test.
  writeFileSync(
    join(app.home, 'listen'),
    `clear; stty raw -echo; printf '\\033[?${modes}h'
    dd bs=1 count=${report.length} of=${name} 2> /dev/null
    stty sane; printf '\\033[?${modes}l'`,
  )
  await window.type('sh listen\n')
  // dd creates its output file when it starts, after the modes have been set, so the file shows
  // that the program is about to listen.
  await expect.poll(() => existsSync(path)).toBe(true)
  const cell = await cellAt(window, 199, 5)
  await window.evaluate('inputs = 0')
  // Until the pane knows that the program listens, a click is its own. Two in quick succession always are, and a
  // second report would reach the shell.
  const clickOnce = async () => {
    await click(cell)
    return window.evaluate('inputs')
  }
  // The interval keeps two attempts from counting as a double click, and polling ends with the
  // first click that is sent as input.
  await expect.poll(clickOnce, { interval: 600 }).toBeGreaterThan(0)
  // latin1 maps each byte to one character, so 0xe8 survives, which is not valid UTF-8 here.
  await expect.poll(() => readFileSync(path, 'latin1')).toBe(report)
})

test('a drag past the top copies the rows that come into view, and a cancelled one selects nothing', async () => {
  await window.type('clear; seq 1000; touch counted\n')
  // The file is touched only after seq has ended, so all thousand lines have been written by then.
  await expect.poll(() => existsSync(join(app.home, 'counted'))).toBe(true)
  const start = await cellAt(window, 3, 40)
  const top = await cellAt(window, 0, 0)
  // 40 pixels above the first row, where holding the button makes the view scroll by itself.
  const beyond = { x: top.x, y: top.y - 40 }
  // What a press selects is what has been drawn.
  await window.evaluate('new Promise(done => requestAnimationFrame(() => requestAnimationFrame(done)))')
  await window.pointer('mousePressed', start)
  // The view must not get ahead of what is drawn, which is late for once.
  await window.evaluate(`{
    const { requestAnimationFrame } = globalThis
    const late = performance.now() + 1500
    globalThis.requestAnimationFrame = draw =>
      performance.now() < late ? setTimeout(draw, late - performance.now()) : requestAnimationFrame(draw)
  }`)
  await window.pointer('mouseMoved', beyond, 'left')
  // Scrolling up counts as negative. 280 rows together with the 41 from the top down to the start
  // make more than the 300 lines expected below.
  await expect
    .poll(() => window.evaluate('scrolls.reduce((sum, rows) => sum + rows, 0)'), { timeout: 40_000 })
    .toBeLessThanOrEqual(-280)
  await window.pointer('mouseReleased', beyond)
  await expect.poll(async () => (await clipboard()).length).toBeGreaterThan(1000)
  const copied = (await clipboard()).split('\n').map(Number)
  expect(copied.length).toBeGreaterThan(300)
  // Consecutive numbers prove that no row was skipped, doubled or copied out of order while the
  // view moved.
  expect(copied).toEqual(copied.map((_, index) => copied[0]! + index))

  // A known text in the clipboard shows whether the copy at the end finds a selection.
  await window.evaluate('navigator.clipboard.writeText("kept")')
  await window.pointer('mousePressed', start)
  await window.pointer('mouseMoved', top, 'left')
  await window.evaluate(
    `document.querySelector('.terminal-viewport').dispatchEvent(new Event('pointercancel'))`,
  )
  // The release comes after the cancelling and must not complete the selection either.
  await window.pointer('mouseReleased', top)
  await window.press('Meta+KeyC')
  expect(await clipboard()).toBe('kept')
})

test('a selection may begin in the margin beside the text', async () => {
  await window.type('clear; echo first; echo second; touch said\n')
  await expect.poll(() => existsSync(join(app.home, 'said'))).toBe(true)
  await window.evaluate('new Promise(done => requestAnimationFrame(() => requestAnimationFrame(done)))')
  const { x, y } = await cellAt(window, 0, 0)
  // Ten pixels left of the middle of the first cell, where the text has not begun.
  await window.pointer('mousePressed', { x: x - 10, y })
  const end = await cellAt(window, 2, 1)
  await window.pointer('mouseMoved', end, 'left')
  await window.pointer('mouseReleased', end)
  // The selection includes the cell under the pointer: column 2 of the second line is the "c".
  await expect.poll(clipboard).toBe('first\nsec')
})

test('the wheel asks for one step at a time, however fast it turns', async () => {
  // The scroll requests now wait until answer is called. The closing 0 is the value of the script,
  // as evaluate would otherwise wait for the promise itself.
  await window.evaluate('scrolls = []; answered = new Promise(resolve => { globalThis.answer = resolve }); 0')
  for (let turn = 0; turn < 10; turn++) await window.wheel('.terminal-viewport', 40)
  // Ten turns have led to one request, since the first has no answer yet.
  expect(await window.evaluate('scrolls.length')).toBe(1)
  await window.evaluate('answer()')
  await window.waitUntil('scrolls.length === 2')
  // Time for a third request to show up, which must not happen: the second one covers all the
  // turns that were left.
  await new Promise(resolve => setTimeout(resolve, 300))
  expect(await window.evaluate('scrolls.length')).toBe(2)
})

test('a dragged divider resizes the terminals twice at most, and gives the keyboard back', async () => {
  await window.click('[aria-label="Split right"]')
  await window.waitFor('.split-divider')
  await window.waitUntil('document.querySelectorAll(".is-synchronizing").length === 0')
  // The older terminal gets its half later than the new one.
  await window.waitUntil(
    'quilfen.getSnapshot().then(({ temporaryTabs: [{ panes }] }) => panes.every(({ columns }) => columns < 200))',
  )
  // Splitting has caused resizes of its own, which must not count for the drag.
  await window.evaluate('resizes = 0')
  await window.drag('.split-divider', '.terminal-pane')
  // A resize that follows the drag with some delay is counted, too.
  await new Promise(resolve => setTimeout(resolve, 500))
  expect(await window.evaluate('resizes')).toBeGreaterThan(0)
  expect(await window.evaluate('resizes')).toBeLessThanOrEqual(2)
  expect(await window.evaluate('document.activeElement.className')).toBe('terminal-native-input')
})

/**
 * This constant stands below the tests that use it, which works because they run only after the
 * whole module has been evaluated.
 */
const clipboard = () => window.evaluate<string>('navigator.clipboard.readText()')

async function click(place: { x: number; y: number }): Promise<void> {
  await window.pointer('mousePressed', place)
  await window.pointer('mouseReleased', place)
}
