/*
 * Plays a page with a top document and a frame against `KeyboardPlace`. Each case first lets the
 * user press in the frame, lose the keyboard and come back, with Chromium focusing the top
 * document; then its own step runs, and `focused` shows who ends up with the keyboard.
 */
import { setImmediate as turn } from 'node:timers/promises'
import { expect, test } from 'vitest'
import { KeyboardPlace } from './keyboard-place'

const press = { type: 'mouseDown', time: 0, modifiers: 0 } as const
const key = { type: 'keyDown', time: 0, modifiers: 0, key: 'a' } as const

test.each<[string, string, (place: KeyboardPlace, focus: (frame: string, field?: string) => void) => void]>([
  ['the frame, though Chromium moves it on once more', 'frame', (_, focus) => focus('top')],
  ['the frame, though the first key came too early', 'frame', place => place.hearInput('top', key)],
  ['a field to which the site has moved it', 'top', (_, focus) => focus('top', 'field')],
  ['what the user has pressed', 'top', (place, focus) => [place.hearInput('top', press), focus('top')]],
  [
    'the page around, once its user has typed in the frame',
    'top',
    (place, focus) => [place.hearInput('frame', key), focus('top')],
  ],
])('%s has the keyboard after its user has come back', async (_name, holder, goOn) => {
  let focused = ''
  let fieldOfTop: string | undefined
  const focus = (frame: string, field?: string): void => {
    // The loss is told before the gain, so for a moment no document holds the keyboard.
    if (focused) place.hearFocus(focused, false)
    focused = frame
    // Set before the focus is told, because `hearFocus` asks `hasField()` at once.
    fieldOfTop = field
    place.hearFocus(frame, true)
    if (field) place.hearField(frame)
  }
  const place = new KeyboardPlace('top', async (frame, code) => {
    if (code === 'returnFocus()') focus(frame)
    return fieldOfTop !== undefined
  })
  place.hearInput('frame', press)
  focus('frame')
  place.hearFocus('frame', false)
  focused = ''
  focus('top')
  await place.return()
  goOn(place, focus)
  // `hearFocus` does not wait for its correction, whose promises settle within this turn.
  await turn()
  expect(focused).toBe(holder)
})

test('a frame keeps the keyboard though the page around it tells late that it has come and gone there', () => {
  const place = new KeyboardPlace('top', async () => undefined)
  place.hearFocus('frame', true)
  place.hearFocus('top', true)
  // Only the top document's entry goes, which leaves the frame's as the latest.
  place.hearFocus('top', false)
  expect(place.focused).toBe('frame')
})
