/*
 * Drives a terminal text input in a real page and checks what it forwards for typing,
 * compositions, pastes and control keys. The set-up puts a new input on a new element before each
 * test and collects what it forwards, with its origin, in a global list of the page. The tests act
 * through the window or on the input itself and then read that list.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest'
import type { DrivenApp } from '../driver'
import type { DrivenWindow } from '../driver/driven-window'
import { windowWithModules } from '../driver/page-modules'
import { launchTestApp } from '../shell/test-app'

let app: DrivenApp
let window: DrivenWindow

beforeAll(async () => {
  app = await launchTestApp()
  window = await windowWithModules(app, 'renderer/features/terminals/input/terminal-text-input')
})

/** A text input that tells what it sends and what it has composed so far. */
beforeEach(() =>
  window.evaluate(`
    globalThis.input?.dispose()
    document.body.innerHTML = '<div tabindex="0">terminal</div>'
    element = document.querySelector('div')
    sent = []
    composed = ''
    input = new page.TerminalEditContextInput(element, {
      present(composition) {
        composed = composition.text
        const box = element.getBoundingClientRect()
        return { control: box, selection: box, characters: Array.from(composed, () => box) }
      },
      forward: (text, origin) => sent.push(origin + ' ' + text),
      onCompositionStart() {},
    })
    element.addEventListener('keydown', event => input.keyDown(event, event.code === 'KeyC' ? '\\x03' : null))
    element.focus()`),
)

/**
 * The set-up empties the list only after it has disposed of the previous input, so what that one
 * sends on leaving does not count for the next test.
 */
const sent = () => window.evaluate('sent')

test('letters are sent as they are typed, and a composition when it has ended', async () => {
  await window.type('ls')
  await window.compose('하')
  await window.compose('한')
  expect(await window.evaluate('composed')).toBe('한')
  await window.type('한')
  expect(await sent()).toEqual(['text l', 'text s', 'composition 한'])
  expect(await window.evaluate('composed')).toBe('')
})

test('an emoji that comes in two halves is sent whole', async () => {
  // split('') cuts between UTF-16 units, so three updates arrive: the two surrogates of the emoji,
  // then the letter.
  await window.evaluate(`for (const text of '🚨a'.split('')) {
    element.editContext.dispatchEvent(new TextUpdateEvent('textupdate', { text }))
  }`)
  expect(await sent()).toEqual(['text 🚨', 'text a'])
})

test('a paste or a control key ends a composition and follows it in one piece', async () => {
  await window.compose('한')
  await window.evaluate('input.sendText("pasted")')
  await window.compose('글')
  await window.press('Control+KeyC')
  // Each composition shares one entry with what ended it, so nothing can come between the two on
  // their way.
  expect(await sent()).toEqual(['text 한pasted', 'text 글\x03'])
})

test('what is being composed is not lost with the pane', async () => {
  await window.compose('한')
  await window.evaluate('input.dispose()')
  expect(await sent()).toEqual(['composition 한'])
})
