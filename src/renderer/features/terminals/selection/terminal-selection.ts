import type { CellPoint } from '../cell-point'
import { firstRowOf, type TerminalFrame } from '../frames/terminal-frame'

/** Two cells of the visible grid and all between them in reading order. Either may come first. */
export interface TerminalSelection {
  anchor: CellPoint
  focus: CellPoint
}

/** The same in rows that are counted from the terminal's first one, so that output does not change them. */
export interface AbsoluteSelection {
  anchor: AbsolutePoint
  focus: AbsolutePoint
}

interface AbsolutePoint {
  column: number
  row: bigint
}

export function inReadingOrder<Point extends CellPoint | AbsolutePoint>({
  anchor,
  focus,
}: {
  anchor: Point
  focus: Point
}): [first: Point, last: Point] {
  return isBefore(focus, anchor) ? [focus, anchor] : [anchor, focus]
}

export function isBefore(one: CellPoint | AbsolutePoint, other: CellPoint | AbsolutePoint): boolean {
  return one.row < other.row || (one.row === other.row && one.column < other.column)
}

export function toAbsoluteSelection(
  { anchor, focus }: TerminalSelection,
  frame: TerminalFrame,
): AbsoluteSelection {
  const firstRow = firstRowOf(frame)
  const absolute = ({ column, row }: CellPoint) => ({ column, row: firstRow + BigInt(row) })
  return { anchor: absolute(anchor), focus: absolute(focus) }
}

/** The part of a selection that the frame shows. */
export function toVisibleSelection(
  selection: AbsoluteSelection,
  frame: TerminalFrame,
): TerminalSelection | undefined {
  const [first, last] = inReadingOrder(selection)
  const { columns, rows } = frame.grid
  const start = Number(first.row - firstRowOf(frame))
  const end = Number(last.row - firstRowOf(frame))
  if (end < 0 || start >= rows) return undefined
  const inRow = (column: number) => Math.min(column, columns - 1)
  return {
    anchor: start < 0 ? { row: 0, column: 0 } : { row: start, column: inRow(first.column) },
    focus: end >= rows ? { row: rows - 1, column: columns - 1 } : { row: end, column: inRow(last.column) },
  }
}
