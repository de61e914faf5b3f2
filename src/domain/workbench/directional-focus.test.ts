import { expect, test } from 'vitest'
import { nearestPaneInDirection, type ViewRectangle } from './directional-focus'

const rectangle = (id: string, left: number, top: number): ViewRectangle => ({
  id,
  left,
  top,
  width: 100,
  height: 100,
})
const panes = [rectangle('current', 0, 0), rectangle('right', 100, 0), rectangle('below', 0, 100)]

test.each([
  ['right', 'right'],
  ['down', 'below'],
  ['left', null],
  ['up', null],
] as const)('%s of the first of three panes is %s', (direction, expected) => {
  expect(nearestPaneInDirection(panes, 'current', direction)).toBe(expected)
  expect(nearestPaneInDirection(panes, 'unknown', direction)).toBe(expected)
})

test('straight ahead wins over near but aside', () => {
  const views = [rectangle('current', 0, 0), rectangle('near', 60, 30), rectangle('level', 100, 0)]
  expect(nearestPaneInDirection(views, 'current', 'right')).toBe('level')
  expect(nearestPaneInDirection([], 'current', 'right')).toBeNull()
})
