/*
 * Checks where the monitor is placed for different saved areas, and how high its summary gets. The
 * two displays stand side by side, each with 30 pixels at the top outside its work area.
 */
import { expect, test } from 'vitest'
import { agentMonitorSummaryHeight, resolveAgentMonitorBounds } from './agent-monitor-bounds'

const display = (x: number, y: number, width: number, height: number) => ({
  bounds: { x, y, width, height },
  workArea: { x, y: y + 30, width, height: height - 30 },
})
/**
 * The display at 0,0 comes second, so the default corner shows that it is found by its origin and
 * not by its place in the list.
 */
const displays = [display(-1000, 0, 1000, 800), display(0, 0, 1440, 900)]

/** Areas are written as "x y width height". */
test.each([
  ['nothing saved', {}, '1124 46 300 360'],
  ['a removed display', { x: 5000, y: 10, width: 200, height: 5000 }, '1224 46 200 870'],
  ['half beyond an edge', { x: 1300, y: -50, width: 300, height: 360 }, '1140 30 300 360'],
  ['mostly on the left display', { x: -250, y: 100, width: 300, height: 100 }, '-300 100 300 100'],
  ['wider than its display', { x: -900, y: 100, width: 1200, height: 100 }, '-1000 100 1000 100'],
  ['only a size', { width: 400 }, '1024 46 400 360'],
])('%s', (_name, saved, expected) => {
  const { x, y, width, height } = resolveAgentMonitorBounds(saved, displays)
  expect([x, y, width, height].join(' ')).toBe(expected)
})

test('a summary is as high as its machines', () => {
  // Seven machines need 37 + 7 × 26 = 219. Eight reach the limit of 245 exactly, and 50 stay
  // there.
  expect([0, 1, 2, 7, 8, 50].map(agentMonitorSummaryHeight)).toEqual([76, 63, 89, 219, 245, 245])
})
