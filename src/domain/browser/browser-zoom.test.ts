/*
 * Checks direction, limits and standstill of a zoom step: 2.9 * 1.2 is 3.48, cut to 3.
 */
import { expect, test } from 'vitest'
import { nextBrowserZoomFactor } from './browser-zoom'

test.each([
  [1, -1, 1.2],
  [1, 1, 1 / 1.2],
  [2.9, -1, 3],
  [0.55, 1, 0.5],
  [1.5, 0, 1.5],
])('%f goes with a wheel of %i to %f', (current, deltaY, next) => {
  expect(nextBrowserZoomFactor(current, deltaY)).toBe(next)
})
