/*
 * Feeds rows of wheel movements with made-up times to isWheelStep and counts how many it lets
 * through.
 */
import { expect, test } from 'vitest'
import { isWheelStep } from './wheel-steps'

let now = 0

test.each([
  ['a wheel', 100, [100, 100, -100], 3],
  ['a slow wheel of a Mac', 500, [4, 4, 4], 3],
  ['a pinch by a third', 16, Array(14).fill(-2), 2],
  ['a pinch there and back', 16, [...Array(10).fill(-2), ...Array(10).fill(2)], 3],
])('%s takes as many steps as it is meant to', (_, everyMs, movements, steps) => {
  // The function remembers between cases, so each starts more than its 200 ms pause after the
  // last.
  const start = now + 1000
  const counted = movements.filter((deltaY, at) => isWheelStep({ deltaY, timeStamp: start + at * everyMs }))
  expect(counted).toHaveLength(steps)
  now = start + movements.length * everyMs
})
