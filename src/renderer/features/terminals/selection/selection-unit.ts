import type { TerminalGrid } from '../../../../domain/terminals/grid'
import type { CellPoint } from '../cell-point'
import { firstRowOfLine, lastRowOfLine } from '../logical-line'
import { columnTexts } from './selected-text'
import type { TerminalSelection } from './terminal-selection'

/** What one, two and three clicks select, and by which a drag grows. */
export type SelectionUnit = 'cell' | 'word' | 'line'

/** The unit at a cell, from its first cell to its last one. Between words it is the cell. */
export function unitAt(grid: TerminalGrid, cell: CellPoint, unit: SelectionUnit): TerminalSelection {
  switch (unit) {
    case 'cell':
      return { anchor: cell, focus: cell }
    case 'word':
      return wordAt(grid, cell)
    case 'line':
      return {
        anchor: { row: firstRowOfLine(grid, cell.row), column: 0 },
        focus: { row: lastRowOfLine(grid, cell.row), column: grid.columns - 1 },
      }
  }
}

/** Only blanks part words, so that a path stays whole together with its line number. */
function wordAt(grid: TerminalGrid, cell: CellPoint): TerminalSelection {
  const firstRow = firstRowOfLine(grid, cell.row)
  const texts: string[] = []
  for (let row = firstRow; row <= lastRowOfLine(grid, cell.row); row++) texts.push(...columnTexts(grid, row))
  // An empty text is the second cell of a wide character.
  const isInWord = (index: number) => texts[index] !== undefined && !/^\s+$/.test(texts[index])
  let start = (cell.row - firstRow) * grid.columns + cell.column
  let end = start
  if (!isInWord(start)) return { anchor: cell, focus: cell }
  while (isInWord(start - 1)) start--
  while (isInWord(end + 1)) end++
  const pointOf = (index: number) => ({
    row: firstRow + Math.floor(index / grid.columns),
    column: index % grid.columns,
  })
  return { anchor: pointOf(start), focus: pointOf(end) }
}
