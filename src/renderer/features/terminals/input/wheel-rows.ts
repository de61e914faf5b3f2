const DELTA_IN_LINES = 1
const DELTA_IN_PAGES = 2
/** In Chromium's `wheelDeltaY`, however far the system scrolls for it. */
const NOTCH = 120

/** How far a wheel event scrolls, in rows. `rowHeight` is measured in the pixels of the event. */
export function wheelDeltaRows(
  { deltaY, deltaMode }: Pick<WheelEvent, 'deltaY' | 'deltaMode'>,
  rowHeight: number,
  rowCount: number,
  speed: number,
): number {
  if (deltaMode === DELTA_IN_LINES) return deltaY * speed
  if (deltaMode === DELTA_IN_PAGES) return deltaY * rowCount * speed
  return (deltaY / rowHeight) * speed
}

/** By how many notches a mouse's wheel was turned; undefined for a touchpad, which has none. */
export function wheelNotches({
  deltaY,
  wheelDeltaY = 0,
}: {
  deltaY: number
  wheelDeltaY?: number
}): number | undefined {
  const notches = -wheelDeltaY / NOTCH
  // A Mac's touchpad tells three times its pixels here.
  return notches !== 0 && Number.isInteger(notches) && wheelDeltaY !== -3 * deltaY ? notches : undefined
}

/** The whole rows among those that have gathered, and what remains of them. */
export function takeWholeRows(
  gathered: number,
  most = Number.MAX_SAFE_INTEGER,
): [rows: number, rest: number] {
  const rows = Math.min(Math.max(Math.trunc(gathered), -most), most)
  return [rows, gathered - rows]
}
