/*
 * Checks that fractions are dropped, hours show only when there are some, and negative or
 * non-finite times read 0:00.
 */
import { expect, test } from 'vitest'
import { formatMediaTime } from './media-time'

test.each([
  [59.9, '0:59'],
  [65, '1:05'],
  [3661, '1:01:01'],
  [-1, '0:00'],
  [Number.NaN, '0:00'],
  [Number.POSITIVE_INFINITY, '0:00'],
])('%f seconds are %s', (seconds, text) => {
  expect(formatMediaTime(seconds)).toBe(text)
})
