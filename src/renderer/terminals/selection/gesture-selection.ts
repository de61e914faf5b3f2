import type { TerminalGrid } from '../../../domain/terminals/grid'
import type { CellPoint } from '../cell-point'
import { columnTexts } from './selected-text'
import { isBefore, type TerminalSelection } from './terminal-selection'

/** What one, two or three clicks select, and what a drag adds to it. */
export type SelectionGranularity = 'cell' | 'word' | 'line'

/** The selection from the unit at one cell to the unit at another, both included. */
export function gestureSelection(
  grid: TerminalGrid,
  anchor: CellPoint,
  focus: CellPoint,
  granularity: SelectionGranularity,
): TerminalSelection | undefined {
  const from = unitAt(grid, anchor, granularity)
  const to = unitAt(grid, focus, granularity)
  if (!from || !to) return undefined
  return isBefore(focus, anchor)
    ? { anchor: from.focus, focus: to.anchor }
    : { anchor: from.anchor, focus: to.focus }
}

/** From its first cell to its last one; undefined where there is no word. */
export function unitAt(
  grid: TerminalGrid,
  cell: CellPoint,
  granularity: SelectionGranularity,
): TerminalSelection | undefined {
  switch (granularity) {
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
function wordAt(grid: TerminalGrid, cell: CellPoint): TerminalSelection | undefined {
  const firstRow = firstRowOfLine(grid, cell.row)
  const texts: string[] = []
  for (let row = firstRow; row <= lastRowOfLine(grid, cell.row); row++) texts.push(...columnTexts(grid, row))
  // The empty text is the second cell of a wide character.
  const isBlank = (index: number) => texts[index] === undefined || /^\s+$/.test(texts[index])
  let start = (cell.row - firstRow) * grid.columns + cell.column
  let end = start
  if (isBlank(start)) return undefined
  while (!isBlank(start - 1)) start--
  while (!isBlank(end + 1)) end++
  const pointOf = (index: number) => ({
    row: firstRow + Math.floor(index / grid.columns),
    column: index % grid.columns,
  })
  return { anchor: pointOf(start), focus: pointOf(end) }
}

function firstRowOfLine(grid: TerminalGrid, row: number): number {
  let first = row
  while (first > 0 && grid.lines[first - 1]?.wrapped) first--
  return first
}

function lastRowOfLine(grid: TerminalGrid, row: number): number {
  let last = row
  while (last + 1 < grid.rows && grid.lines[last]?.wrapped) last++
  return last
}
