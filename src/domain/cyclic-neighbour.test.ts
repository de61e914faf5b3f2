/*
 * Checks steps in both directions, round the ends, from an id that is not listed, and in a list of
 * one or none.
 */
import { expect, test } from 'vitest'
import { cyclicNeighbour } from './cyclic-neighbour'

test.each([
  ['a b c', 'c', 1, 'a'],
  ['a b c', 'a', -1, 'c'],
  ['a b c', 'unknown', 1, 'a'],
  ['a b c', 'unknown', -1, 'c'],
  ['a', 'a', -1, 'a'],
  ['', 'a', 1, undefined],
] as const)('in "%s" a step from %s by %i leads to %s', (ids, current, direction, expected) => {
  // Splitting an empty string gives one empty string, which the filter drops to leave an empty
  // list.
  const items = ids
    .split(' ')
    .filter(Boolean)
    .map(id => ({ id }))
  expect(cyclicNeighbour(items, current, direction)?.id).toBe(expected)
})
