import { rowCells } from '../../../../domain/terminals/cells'
import type { TerminalGrid } from '../../../../domain/terminals/grid'

/** What a row shows: the text of each column, without its style. The second cell of a wide character is empty. */
export interface ShownRow {
  wrapped: boolean
  texts: readonly string[]
}

export function shownRow(grid: Pick<TerminalGrid, 'columns' | 'lines'>, row: number): ShownRow {
  const texts = rowCells(grid, row).flatMap(({ text, columns }) => (columns === 2 ? [text, ''] : [text]))
  return { wrapped: grid.lines[row]?.wrapped === true, texts }
}

export function isSameRow(one: ShownRow, other: ShownRow): boolean {
  return one.wrapped === other.wrapped && haveSameTexts(one.texts, other.texts)
}

export function haveSameTexts(one: readonly string[], other: readonly string[]): boolean {
  return one.length === other.length && one.every((text, column) => text === other[column])
}

/** Whether the cursor stands in the same text at the same place, on whichever row. */
export function hasSameCursorLine(one: TerminalGrid, other: TerminalGrid): boolean {
  return (
    one.cursor !== undefined &&
    other.cursor !== undefined &&
    one.cursor.column === other.cursor.column &&
    one.cursor.pendingWrap === other.cursor.pendingWrap &&
    isSameRow(shownRow(one, one.cursor.row), shownRow(other, other.cursor.row))
  )
}
