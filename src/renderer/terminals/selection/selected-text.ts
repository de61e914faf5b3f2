import { isWideGrapheme, rowCells } from '../../../domain/terminals/cells'
import type { TerminalGrid } from '../../../domain/terminals/grid'
import { inReadingOrder, type TerminalSelection } from './terminal-selection'

/** The text of each column. The second cell of a wide character is empty. */
export function columnTexts(grid: TerminalGrid, row: number): string[] {
  return rowCells(grid, row).flatMap(({ text, columns }) => (columns === 2 ? [text, ''] : [text])).slice(0, grid.columns)
}

/** What a selection copies: wrapped rows are one line, and blanks at the end of a line are left out. */
export function terminalSelectionText(grid: TerminalGrid, selection: TerminalSelection): string {
  const [first, last] = inReadingOrder(selection)
  let text = ''
  for (let row = first.row; row <= last.row; row++) {
    const texts = columnTexts(grid, row)
    const start = row === first.row ? first.column : 0
    if (row < last.row && grid.lines[row]?.wrapped) {
      text += texts.slice(start, endOfWrapped(grid, row, texts)).join('')
    } else {
      const end = row === last.row ? last.column + 1 : grid.columns
      text += texts.slice(start, end).join('').trimEnd() + (row < last.row ? '\n' : '')
    }
  }
  return text
}

/** A wide character without room at a row's end leaves a blank there that belongs to no text. */
function endOfWrapped(grid: TerminalGrid, row: number, texts: readonly string[]): number {
  const next = columnTexts(grid, row + 1)[0] ?? ''
  return isWideGrapheme(next) && texts.at(-1) === ' ' ? texts.length - 1 : texts.length
}
