import type { TerminalGrid } from '../../../domain/terminals/grid'
import type { CellPoint } from './cell-point'
import { columnTexts } from './selection/selected-text'

/** A character of a grid with its columns. `endColumn` is the first one behind it. */
export interface TextCell extends CellPoint {
  text: string
  endColumn: number
}

export function textCells(rows: Pick<TerminalGrid, 'columns' | 'lines'>, row: number): TextCell[] {
  const cells: TextCell[] = []
  for (const [column, text] of columnTexts(rows, row).entries()) {
    // The second cell of a wide character is empty.
    if (text === '' && cells.length > 0) cells.at(-1)!.endColumn = column + 1
    else cells.push({ text, row, column, endColumn: column + 1 })
  }
  return cells
}
