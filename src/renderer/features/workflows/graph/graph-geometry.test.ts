/*
 * Pins the exact pixel sizes and path strings, so a change to any grid constant shows up here.
 */
import { expect, test } from 'vitest'
import { edgePath, graphSize, nodePlace } from './graph-geometry'

test('a graph is drawn on a fixed grid', () => {
  expect(graphSize({ columns: 1, rows: 1 })).toEqual({ width: 228, height: 88 })
  expect(graphSize({ columns: 2, rows: 3 })).toEqual({ width: 480, height: 232 })
  const [first, second] = [nodePlace({ column: 0, row: 0 }), nodePlace({ column: 1, row: 0 })]
  expect(edgePath(first, second)).toBe('M 212 44 C 240 44 240 44 268 44')
  // Backward, half the distance is (16 - 464) / 2 = -224, so the least bend of 24 applies.
  expect(edgePath(second, first)).toBe('M 464 44 C 488 44 -8 44 16 44')
})
