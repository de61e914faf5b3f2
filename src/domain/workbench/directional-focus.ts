/*
 * Turns a split tree into the rectangles of its leaves and finds which rectangle to focus in a
 * direction. Both halves share one rectangle shape, so the result of the first can be the input of
 * the second. The search compares centres and keeps no state between calls.
 */
import type { SplitNode } from '../workspaces/snapshot'

export type Direction = 'left' | 'right' | 'up' | 'down'

/** Where a view stands in the window, in pixels. */
export interface ViewRectangle {
  id: string
  left: number
  top: number
  width: number
  height: number
}

/** Where the leaves of a tree stand that fills the given rectangle. */
export function leafRectangles(
  { paneId, branch }: SplitNode,
  { left, top, width, height }: Omit<ViewRectangle, 'id'>,
): ViewRectangle[] {
  // A leaf without a pane id takes up its share but yields no rectangle.
  if (!branch) return paneId ? [{ id: paneId, left, top, width, height }] : []
  const isRow = branch.axis === 'RIGHT'
  const wide = isRow ? width * branch.ratio : width
  const high = isRow ? height : height * branch.ratio
  // The second child gets what the first leaves over, so the two fill the parent without gap or
  // overlap.
  const second = isRow
    ? { left: left + wide, top, width: width - wide, height }
    : { left, top: top + high, width, height: height - high }
  return [
    ...leafRectangles(branch.first, { left, top, width: wide, height: high }),
    ...leafRectangles(branch.second, second),
  ]
}

/** The view to focus in that direction: near, and above all straight ahead. */
export function nearestPaneInDirection(
  rectangles: readonly ViewRectangle[],
  currentId: string | null,
  direction: Direction,
): string | null {
  // Without a known current view the search starts from the first one; with no rectangles at all
  // the result is null.
  const current = rectangles.find(({ id }) => id === currentId) ?? rectangles[0]
  let nearest: string | null = null
  let lowestScore = Number.POSITIVE_INFINITY
  for (const rectangle of rectangles) {
    if (!current || rectangle.id === current.id) continue
    const { ahead, aside } = offset(current, rectangle, direction)
    // A step aside costs twice a step ahead, which favours views that are straight ahead.
    const score = ahead + 2 * aside
    // Views level with the current one or behind it are left out, and of equal scores the earlier
    // view stays.
    if (ahead > 0 && score < lowestScore) {
      nearest = rectangle.id
      lowestScore = score
    }
  }
  return nearest
}

function offset(
  from: ViewRectangle,
  to: ViewRectangle,
  direction: Direction,
): { ahead: number; aside: number } {
  // Top grows downwards, so a positive y means below, and up has to negate it.
  const x = to.left + to.width / 2 - (from.left + from.width / 2)
  const y = to.top + to.height / 2 - (from.top + from.height / 2)
  switch (direction) {
    case 'left':
      return { ahead: -x, aside: Math.abs(y) }
    case 'right':
      return { ahead: x, aside: Math.abs(y) }
    case 'up':
      return { ahead: -y, aside: Math.abs(x) }
    case 'down':
      return { ahead: y, aside: Math.abs(x) }
  }
}
