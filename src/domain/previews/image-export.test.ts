/*
 * Checks the pixel budget in two steps: largePixels turns a size into a count, or 0, and
 * unpacksTooLarge adds it to the counts beside it.
 */
import { expect, test } from 'vitest'
import { largePixels, unpacksTooLarge } from './image-export'

test('large pictures are shown as long as the window does not wait for them, and small ones always', () => {
  const huge = largePixels({ width: 14_000, height: 14_000 }, 'image/png')
  const photo = largePixels({ width: 8000, height: 6000 }, 'image/jpeg')
  const small = largePixels({ width: 4000, height: 3000 }, 'image/jpeg')
  expect([huge, photo].map(pixels => unpacksTooLarge(pixels))).toEqual([false, false])
  // Beside 196 million pixels, 48 million more pass the limit of 210 million; the small picture's
  // 12 million count as 0.
  expect([huge, photo, small].map(pixels => unpacksTooLarge(pixels, [huge]))).toEqual([true, true, false])
  expect(unpacksTooLarge(largePixels({ width: 22_000, height: 22_000 }, 'image/png'))).toBe(true)
  expect(largePixels({ width: 22_000, height: 22_000 }, 'image/svg+xml')).toBe(0)
})
