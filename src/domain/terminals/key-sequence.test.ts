/*
 * Checks the bytes each key press turns into, with strokes written as text such as `Ctrl+Alt+f`.
 * `pressed` turns a stroke into the key event that `terminalKeySequence` reads, and both tables
 * compare its result exactly. The second table also passes a key code, since there the typed
 * character and the key's place differ.
 */
import { expect, test } from 'vitest'
import { terminalKeySequence } from './key-sequence'

/**
 * A null sequence means the key is left to the page. Modifiers add up as Shift 1, Alt 2 and
 * Control 4, plus one: all three with PageDown give 7 + 1, hence `6;8~`.
 */
const cases: [stroke: string, sequence: string | null, applicationCursor?: boolean][] = [
  ['ArrowUp', '\x1b[A'],
  ['ArrowUp', '\x1bOA', true],
  ['Shift+ArrowUp', '\x1b[1;2A', true],
  ['Ctrl+Alt+Shift+PageDown', '\x1b[6;8~'],
  ['Alt+Delete', '\x1b[3;3~'],
  ['Insert', '\x1b[2~'],
  ['Shift+F5', '\x1b[15~'],
  ['F11', '\x1b[23~'],
  ['Enter', '\r'],
  ['Shift+Enter', '\x1b\r'],
  ['Ctrl+Shift+Enter', '\r'],
  ['Alt+Backspace', '\x1b\x7f'],
  ['Ctrl+Backspace', '\x7f'],
  ['Shift+Tab', '\x1b[Z'],
  ['Escape', '\x1b'],
  ['Meta+Backspace', '\x15'],
  ['Meta+ArrowLeft', '\x1b[H'],
  ['Meta+Shift+ArrowLeft', null],
  ['Meta+c', null],
  ['Alt+x', '\x1bx'],
  ['Ctrl+ ', '\0'],
  ['Ctrl+[', '\x1b'],
  ['Ctrl+\\', '\x1c'],
  ['Ctrl+Shift+_', '\x1f'],
  ['Ctrl+8', '\x7f'],
  ['Ctrl+-', null],
  ['Ctrl+Alt+f', '\x1b\x06'],
  ['Ctrl+Alt+@', null],
  ['x', null],
]

for (const [stroke, sequence, applicationCursor = false] of cases) {
  test(`${stroke} sends ${JSON.stringify(sequence)}${applicationCursor ? ' to a full-screen program' : ''}`, () => {
    expect(terminalKeySequence(pressed(stroke), applicationCursor)).toBe(sequence)
  })
}

/** What Chromium reports for keys of other layouts: the typed character, and the place on an English keyboard. */
test.each([
  ['Ctrl+С, Russian', 'Ctrl+с', 'KeyC', '\x03'],
  ['Ctrl+Z, German', 'Ctrl+z', 'KeyY', '\x1a'],
  ['Ctrl+A, French', 'Ctrl+a', 'KeyQ', '\x01'],
  ['AltGr+Q, German', '@', 'KeyQ', null],
  ['AltGr+8, German', '[', 'Digit8', null],
])('%s', (_, stroke, code, sequence) => {
  expect(terminalKeySequence(pressed(stroke, code), false)).toBe(sequence)
})

function pressed(stroke: string, code = '') {
  // The last part is the key, so a stroke cannot name the plus key itself.
  const parts = stroke.split('+')
  const key = parts.pop()!
  const [ctrlKey, altKey, shiftKey, metaKey] = ['Ctrl', 'Alt', 'Shift', 'Meta'].map(name =>
    parts.includes(name),
  )
  return { key, code, ctrlKey: ctrlKey!, altKey: altKey!, shiftKey: shiftKey!, metaKey: metaKey! }
}
