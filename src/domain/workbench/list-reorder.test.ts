/*
 * Runs the geometry functions in the order a drag needs them: the wanted top is clamped first, the
 * target place is read from the clamped top, and the other rows then shift by the slot size.
 */
import { expect, test } from 'vitest'
import { clampReorderTop, reorderShift, reorderSlotSize, reorderTargetIndex } from './list-reorder'

/**
 * The gap is 10, so a slot is 50, and the centres lie at 20, 70 and 120.
 */
const rows = [0, 50, 100].map(top => ({ top, height: 40 }))

test.each([
  ['until its centre reaches that of the second', 0, 50, 1, '0 -50 0'],
  ['a little less far', 0, 49, 0, '0 0 0'],
  ['below the list', 0, 500, 2, '0 -50 -50'],
  ['above the list', 2, -500, 0, '50 50 0'],
])('a row dragged %s', (_, dragged, top, target, shifts) => {
  const shownTop = clampReorderTop(rows, dragged, top)
  expect(shownTop).toBe(Math.min(Math.max(top, 0), 100))
  expect(reorderTargetIndex(rows, dragged, shownTop)).toBe(target)
  const slotSize = reorderSlotSize(rows, dragged)
  expect(rows.map((_, index) => reorderShift(index, dragged, target, slotSize)).join(' ')).toBe(shifts)
})

test('the only row stays where it is', () => {
  const [only] = [rows.slice(0, 1)]
  expect(reorderSlotSize(only, 0)).toBe(40)
  expect(reorderTargetIndex(only, 0, clampReorderTop(only, 0, 30))).toBe(0)
})
