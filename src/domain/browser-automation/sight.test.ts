/*
 * Checks how two series of pictures, before and after an action, are judged. Pages are written as
 * strings in which a letter colours one tile, so that a case shows at a glance which tile changes
 * and which one keeps moving.
 */
import { expect, test } from 'vitest'
import { type Sight, seenChange } from './sight'

/** A letter for each tile of a page: those beside one another count as one place. */
function sight(tiles: string): Sight {
  const width = tiles.length * 8
  // "a...b" becomes 40 by 8 pixels. The fractional index into the string is cut to a whole one, so
  // columns 0 to 7 take the first letter.
  return {
    width,
    height: 8,
    pixels: Uint32Array.from({ length: width * 8 }, (_, index) => tiles.charCodeAt((index % width) / 8)),
  }
}

function withCaret({ pixels, ...size }: Sight): Sight {
  return { ...size, pixels: pixels.map((colour, index) => (index % size.width === 3 ? 0 : colour)) }
}

// The three dots keep both letters apart: what moves in tile 4 also makes tiles 3 and 5 restless,
// but not tile 0, where x still counts as a change.
test.each([
  ['nothing', ['a...b'], ['a...b'], 'none'],
  ['a new colour', ['a...b'], ['a...c'], 'some'],
  ['what always moves', ['a...b'], ['a...c', 'a...d'], 'restless'],
  ['what changes under the pointer', ['a...b', 'a...c'], ['a...d'], 'restless'],
  ['a button that stays as it was under the pointer', ['a...b', 'a...c'], ['a...c'], 'none'],
  ['something beside what moves', ['a...b'], ['x...c', 'x...d'], 'some'],
  ['another size', ['a...b'], ['a...'], 'some'],
  ['what nobody could see', [], ['a...b'], 'unseen'],
] as const)('%s', (_, before, after, change) => {
  expect(seenChange(before.map(sight), after.map(sight), false)).toBe(change)
})

test('a caret that blinks is no change', () => {
  // The caret is one column wide, within the limit of three, and is forgiven only when the page is
  // said to have one.
  const [off, on] = [sight('a...b'), withCaret(sight('a...b'))]
  expect([true, false].map(hasCaret => seenChange([off], [on], hasCaret))).toEqual(['none', 'some'])
})
