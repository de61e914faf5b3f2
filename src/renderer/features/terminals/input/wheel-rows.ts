const DELTA_IN_LINES = 1
const DELTA_IN_PAGES = 2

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

/** The whole rows among those that have gathered, and what remains of them. */
export function takeWholeRows(
  gathered: number,
  most = Number.MAX_SAFE_INTEGER,
): [rows: number, rest: number] {
  const rows = Math.min(Math.max(Math.trunc(gathered), -most), most)
  return [rows, gathered - rows]
}
