/*
 * Checks who gets a key: the page, a frame in it, the core's own strokes or the menu. One window
 * is shared, with a text field in the page and an input in a sandboxed frame. Tests move the
 * keyboard between the two with enterPage and enterFrame, press keys, and read from app.output
 * what the core made of them. The output is emptied before each test, but the field, the clipboard
 * and the list of seen keys carry over.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest'
import type { DrivenApp } from '../driver'
import type { DrivenWindow } from '../driver/driven-window'
import { call, launchTestApp } from './test-app'

let app: DrivenApp
let window: DrivenWindow

beforeAll(async () => {
  app = await launchTestApp()
  window = await app.mainWindow()
  // An empty sandbox bars scripts in the frame, so it cannot pass on any keys itself. seen
  // collects the keys that reach the page's own document.
  await window.evaluate(`new Promise(resolve => {
    const frame = document.createElement('iframe')
    frame.srcdoc = '<input style="position: fixed; inset: 0; width: 100%">'
    frame.sandbox = ''
    frame.onload = resolve
    document.body.append(frame)
    globalThis.seen = []
    addEventListener('keydown', event => seen.push(event.key), true)
  })`)
})
beforeEach(() => {
  app.output = ''
})

test('a stroke is taken from frames, and left to the page', async () => {
  await call(window, 'takeKeys', [
    { stroke: 'Meta+B', name: 'toggle' },
    { stroke: 'Ctrl+Shift+X', name: 'close-view' },
  ])
  await enterPage()
  await window.press('Meta+KeyB')
  await enterFrame()
  await window.press('Control+Shift+KeyX')
  // Meta+B was pressed earlier, so once the later stroke is reported, a missing 'toggle' means
  // that the page kept its key. seen has nothing from the frame, and is compared as a whole, so no
  // test before this one may press keys in the page.
  await expect.poll(() => app.output).toContain('taken: close-view')
  expect(app.output).not.toContain('taken: toggle')
  expect(await window.evaluate('seen')).toEqual(['Meta', 'b'])
})

test('the menu gets what the page leaves alone, and Chromium nothing', async () => {
  await enterPage()
  // The strokes are ones a browser would use for tabs, windows and reloads. Control+W comes last,
  // so its menu entry in the output shows that the others have been dealt with.
  for (const stroke of ['Control+KeyT', 'Control+KeyN', 'Control+KeyR', 'F5', 'Control+KeyW']) {
    await window.press(stroke)
  }
  await expect.poll(() => app.output).toContain('menu: close view')
  expect(await app.windows()).toHaveLength(1)

  await window.evaluate(`field.onkeydown = event => event.preventDefault()`)
  app.output = ''
  await window.press('Control+KeyW')
  // F2 marks the end: once its line follows the release of Control, Control+W has been handled,
  // and a missing menu entry is final rather than late.
  await window.press('F2')
  // The W counts as another key, too.
  await expect.poll(() => app.output).toMatch(/release: Control\npress: another key\n$/)
  expect(app.output).not.toContain('menu: close view')
  await window.evaluate(`field.onkeydown = null`)
})

test('modifiers come in one order, whatever has the keyboard', async () => {
  await enterFrame()
  await window.press('Alt+Meta')
  await enterPage()
  await window.press('Alt+Meta')
  // The releases come in the reverse order of the presses. The eight lines are compared in full,
  // four from the frame and then the same four from the page.
  const chord = ['press: Alt', 'press: Meta', 'release: Meta', 'release: Alt']
  await expect.poll(() => app.output.trim().split('\n')).toEqual([...chord, ...chord])
})

test('text is edited by keys and by the menu, also in a frame', async () => {
  await enterPage()
  await window.type('Ab ä')
  await window.press('Control+KeyA')
  await window.press('Control+KeyC')
  // End drops the selection, so the paste adds to the text instead of replacing it: 'Ab ä' becomes
  // 'Ab äAb ä'. This needs a field that earlier tests have left empty.
  await window.press('End')
  await window.press('Control+KeyV')
  expect(await window.evaluate('field.value')).toBe('Ab äAb ä')
  await chooseInMenu('Select All')
  await chooseInMenu('Copy')
  await expect.poll(() => window.clipboardText()).toBe('Ab äAb ä')

  await enterFrame()
  // The menu is clicked in the page, yet the command has to reach the input of the frame that had
  // the keyboard before.
  await chooseInMenu('Paste')
  const frame = await app.frame()
  await frame.waitUntil(`document.querySelector('input').value === 'Ab äAb ä'`)
})

async function chooseInMenu(label: string): Promise<void> {
  await window.click('.menu-title > button', 'Edit')
  await window.click('.menu-item', label)
  // The next call clicks the same title, so the old menu must have gone by then.
  await window.waitForGone('.menu')
}

/** The keyboard follows a press into the process of another document a moment later. */
async function enterFrame(): Promise<void> {
  await window.click('iframe')
  await (await app.frame()).waitUntil('document.hasFocus()')
}

async function enterPage(): Promise<void> {
  await window.click('#field')
  // The frame is asked, because hasFocus is also true for a page while a frame inside it has the
  // focus.
  await (await app.frame()).waitUntil('!document.hasFocus()')
}
