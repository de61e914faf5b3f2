/*
 * Checks the thumb at both ends of the scrollback, at its smallest height, and without scrollback.
 */
import { expect, test } from 'vitest'
import { scrollThumb } from './scroll-position'

test.each([
  [
    { offset: 0, maximum: 100, rows: 25 },
    { top: 80, height: 20 },
  ],
  [
    { offset: 100, maximum: 100, rows: 25 },
    { top: 0, height: 20 },
  ],
  [
    { offset: 5000, maximum: 10_000, rows: 25 },
    { top: 46, height: 8 },
  ],
  [
    { offset: 0, maximum: 0, rows: 25 },
    { top: 0, height: 100 },
  ],
])('at %o the thumb is %o', (position, thumb) => {
  expect(scrollThumb(position)).toEqual(thumb)
})
