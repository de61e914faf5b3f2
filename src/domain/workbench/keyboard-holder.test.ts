/*
 * Plays short sequences of happenings through nextKeyboardHolder and compares who has the keyboard
 * at the end. Each happening acts on the holder that the one before it left, so the order within a
 * case matters.
 */
import { expect, test } from 'vitest'
import { type KeyboardHappening, type KeyboardHolder, nextKeyboardHolder } from './keyboard-holder'

/**
 * A row holds its title, the holder at the start, the happenings in order and the holder at the
 * end. Once 'closed elsewhere' has turned 'view' into 'nobody', a later 'front changed' or 'lost'
 * leaves that alone.
 */
const cases: [string, KeyboardHolder, KeyboardHappening[], KeyboardHolder][] = [
  ['a command opens a terminal', 'view', ['turned to a view', 'front changed'], 'coming view'],
  ['a document behind a question is there', 'coming view', ['front changed', 'reached a view'], 'view'],
  ['a view closes, and the next is in front', 'view', ['front changed', 'lost'], 'coming view'],
  ['a click in the tree previews a file', 'view', ['reached a place beside', 'front changed'], 'beside'],
  [
    'the files are pressed before a text is there',
    'coming view',
    ['reached a place beside', 'front changed'],
    'beside',
  ],
  ['an agent is chosen in the rail', 'beside', ['turned to a view'], 'coming view'],
  ['a search field beside the views goes', 'beside', ['lost'], 'coming view'],
  ['a file is deleted under its new name', 'beside', ['taken away', 'lost'], 'nobody'],
  ['a button was merely pressed', 'view', ['lost'], 'coming view'],
  ['the line is down', 'view', ['lost', 'front changed'], 'coming view'],
  [
    'another window closes a text under its writer',
    'view',
    ['closed elsewhere', 'front changed', 'lost'],
    'nobody',
  ],
  ['who then turns to a terminal', 'nobody', ['turned to a view'], 'coming view'],
  ['who then presses into a terminal', 'nobody', ['reached a view'], 'view'],
  [
    'another window closes a text that is still opening',
    'coming view',
    ['closed elsewhere', 'lost'],
    'nobody',
  ],
  [
    'another window closes a text while names are changed',
    'beside',
    ['closed elsewhere', 'front changed'],
    'beside',
  ],
]

test.each(cases)('%s', (_, holder, happenings, expected) => {
  // reduce also hands over an index and the array, which the function ignores; a third parameter
  // added to it would receive the index.
  expect(happenings.reduce(nextKeyboardHolder, holder)).toBe(expected)
})
