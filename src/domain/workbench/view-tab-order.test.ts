/*
 * Checks tab moves against a stored order that has a closed tab and lacks two open ones.
 */
import { expect, test } from 'vitest'
import { moveInViewTabOrder } from './view-tab-order'

// The stored order resolves to `c a b d` first. Putting c before a changes nothing there, so the
// stored one comes back, `gone` included.
test.each([
  ['c gone a', 'a', 'c', true, 'a c b d'],
  ['c gone a', 'd', 'c', false, 'c d a b'],
  ['c gone a', 'c', 'a', true, 'c gone a'],
  ['c gone a', 'c', 'c', true, 'c a b d'],
  ['c gone a', 'c', 'unknown', true, 'c a b d'],
])(
  'of the order "%s", "%s" dropped at "%s" (before: %s) gives "%s"',
  (stored, moved, target, before, result) => {
    expect(moveInViewTabOrder(stored.split(' '), ['a', 'b', 'c', 'd'], moved, target, before).join(' ')).toBe(
      result,
    )
  },
)
