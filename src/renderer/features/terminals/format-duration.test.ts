/*
 * Covers the borders between the units, with values that rounding lifts into the next one.
 */
import { expect, test } from 'vitest'
import { formatDuration } from './format-duration'

test.each([
  [999, 'under 1 second'],
  [Number.NaN, 'under 1 second'],
  [1000, '1 second'],
  [1500, '2 seconds'],
  [59_600, '1m'],
  [61_000, '1m 1s'],
  [119_700, '2m'],
  [3_600_000, '60m'],
])('%d ms is %s', (milliseconds, text) => {
  expect(formatDuration(milliseconds)).toBe(text)
})
