/*
 * Pins how whole notches are told from touchpad deltas: a wheelDeltaY of -120 gives 1, 240 gives
 * -2, -17 gives undefined.
 */
import { expect, test } from 'vitest'
import { wheelNotches } from './wheel-rows'

test.each([
  ['a mouse on Linux', 120, -120, 1],
  ['a mouse that turns fast', -106, 240, -2],
  ['a mouse on a Mac', 4.0002, -120, 1],
  ['a touchpad on Linux', 17, -17, undefined],
  ['a touchpad on a Mac', 40, -120, undefined],
])('the notches of %s', (_, deltaY, wheelDeltaY, notches) => {
  expect(wheelNotches({ deltaY, wheelDeltaY })).toBe(notches)
})
