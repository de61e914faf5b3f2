/** A curve on which the agent's pointer travels: its start, the point that bends it, and how long it takes. */
export interface BrowserCursorPath {
  x: number
  y: number
  cx: number
  cy: number
  /** In milliseconds. */
  duration: number
}

export interface CursorPaint {
  state: 'move' | 'click' | 'fill' | 'clear'
  path?: BrowserCursorPath
}

const MOVE_MIN_MS = 120
const MOVE_MAX_MS = 400
const MOVE_MS_PER_PIXEL = 0.35
const CURVE_OFFSET = 0.12
/** Where a page's first travel begins, seen from its end. */
const FIRST_START = { x: -45, y: -30 }

interface Point {
  x: number
  y: number
}

/** `side` is 1 or -1, and tells to which side the curve bends. */
export function browserCursorPath(start: Point | undefined, end: Point, side: number): BrowserCursorPath {
  const from = start ?? {
    x: Math.max(0, end.x + FIRST_START.x),
    y: Math.max(0, end.y + FIRST_START.y),
  }
  const [dx, dy] = [end.x - from.x, end.y - from.y]
  return {
    ...from,
    cx: (from.x + end.x) / 2 - dy * CURVE_OFFSET * side,
    cy: (from.y + end.y) / 2 + dx * CURVE_OFFSET * side,
    duration: Math.min(MOVE_MAX_MS, MOVE_MIN_MS + MOVE_MS_PER_PIXEL * Math.hypot(dx, dy)),
  }
}
