/*
 * Checks the choice of a neighbouring pane and the layout of a split tree as rectangles, both with
 * plain numbers and no page.
 */
import { expect, test } from 'vitest'
import { leafRectangles, nearestPaneInDirection, type ViewRectangle } from './directional-focus'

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
  // An unknown id falls back to the first rectangle, which is the current one here, so the answers
  // agree.
  expect(nearestPaneInDirection(panes, 'unknown', direction)).toBe(expected)
})

test('straight ahead wins over near but aside', () => {
  // From the centre of the current view, the near one lies 60 ahead and 30 aside, a score of 60 +
  // 2 * 30 = 120; the level one scores 100 + 0 and wins.
  const views = [rectangle('current', 0, 0), rectangle('near', 60, 30), rectangle('level', 100, 0)]
  expect(nearestPaneInDirection(views, 'current', 'right')).toBe('level')
  expect(nearestPaneInDirection([], 'current', 'right')).toBeNull()
})

test('the leaves of a tree fill its rectangle by their shares', () => {
  const column = {
    axis: 'DOWN',
    ratio: 0.5,
    first: { id: '2', paneId: 'b' },
    second: { id: '3', paneId: 'c' },
  } as const
  const tree = {
    id: '0',
    branch: {
      axis: 'RIGHT',
      ratio: 0.25,
      first: { id: '1', paneId: 'a' },
      second: { id: '4', branch: column },
    },
  } as const
  // The row gives a quarter of 400 to the first leaf, so the column starts at 10 + 100 = 110 and
  // is 300 wide; its lower half starts at 20 + 50 = 70.
  expect(leafRectangles(tree, { left: 10, top: 20, width: 400, height: 100 })).toEqual([
    { id: 'a', left: 10, top: 20, width: 100, height: 100 },
    { id: 'b', left: 110, top: 20, width: 300, height: 50 },
    { id: 'c', left: 110, top: 70, width: 300, height: 50 },
  ])
})
