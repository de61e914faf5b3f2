/*
 * Checks the nearest side and the edge zone for pointers in one rectangle.
 */
import { expect, test } from 'vitest'
import { dropSide, edgeDropSide } from './drop-side'

test.each([
  [100, 50, 'RIGHT', null],
  [27, 50, 'LEFT', 'LEFT'],
  [30, 50, 'LEFT', null],
  [100, 5, 'UP', 'UP'],
  [100, 90, 'DOWN', 'DOWN'],
  [0, 0, 'LEFT', 'LEFT'],
] as const)('a pointer at %i, %i drops on the side %s, and on the edge %s', (x, y, side, edge) => {
  // x = 27 lies 73/100 of the way out, past 0.72; x = 30 lies 70/100, still inside.
  const rectangle = { left: 0, top: 0, width: 200, height: 100 }
  expect(dropSide(rectangle, x, y)).toBe(side)
  expect(edgeDropSide(rectangle, x, y)).toBe(edge)
})
