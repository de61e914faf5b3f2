/*
 * Feeds the bottom rows of a screen to showsAnswerField and checks whether the question there
 * takes a text. The choice that offers one must stand right above the closing hint, with at most a
 * Submit row between; a further choice below it makes the result false.
 */
import { expect, test } from 'vitest'
import type { TerminalGrid } from '../terminals/grid'
import { showsAnswerField } from './answer-field'

/** From the screens of the real agents. */
test.each([
  [
    'claude',
    ['  ❯ 1. Red', '    2. Type something else', '', '  ↑/↓ to navigate · enter to select · esc to cancel'],
    true,
  ],
  [
    'claude',
    [
      '  ❯ 1. [ ] Red',
      '    2. [ ] Type something else',
      '       Submit',
      '',
      '  space to toggle · esc to cancel',
    ],
    true,
  ],
  [
    'claude',
    ['    1. Red', '  ❯ 2. green with dots', '', '  ↑/↓ to navigate · enter to select · esc to cancel'],
    false,
  ],
  [
    'claude',
    ['  2. Type something else', ' ❯ 1. Yes', '   2. No', '', ' tab to amend · esc to cancel'],
    false,
  ],
  [
    'gemini',
    [
      '│ ● 1.  Red │',
      '│   2.  Enter a custom value │',
      '│  │',
      '│ Enter to select · Esc to cancel │',
      '╰──╯',
    ],
    true,
  ],
  ['gemini', ['│ ● 1. Allow once │', '│   2. No, suggest changes (esc) │', '╰──╯'], false],
  // It takes what is pasted only once this is marked.
  [
    'opencode',
    ['  ┃  1. Red', '  ┃  2. Type your own answer', '  ┃', '  ┃  ↑↓ select  enter submit  esc dismiss'],
    false,
  ],
])('%s shows %j, which takes a text: %s', (kind, rows, expected) => {
  // The blank rows at the end must not matter: rows without a word character, frame lines
  // included, are dropped before the last three are taken.
  const lines = [...rows, '', ''].map(text => ({ runs: [{ text }] }))
  expect(showsAnswerField(kind, { lines } as unknown as TerminalGrid)).toBe(expected)
})
