import { DEFAULT_CELL_STYLE, isWideGrapheme, rowCells } from '../../../../domain/terminals/cells'
import type { TerminalGrid } from '../../../../domain/terminals/grid'
import { inReadingOrder, type TerminalSelection } from './terminal-selection'

/** Rows that can be selected, whether they are on the screen or not. */
type Rows = Pick<TerminalGrid, 'columns' | 'lines'>

/** What a selection copies: wrapped rows are one line, and blanks at the end of a line are left out. */
export function terminalSelectionText(rows: Rows, selection: TerminalSelection): string {
  const [first, last] = inReadingOrder(selection)
  let text = ''
  for (let row = first.row; row <= last.row; row++) {
    const texts = columnTexts(rows, row)
    const start = row === first.row ? first.column : 0
    if (row === last.row)
      text += texts
        .slice(start, last.column + 1)
        .join('')
        .trimEnd()
    else if (rows.lines[row]?.wrapped) text += texts.slice(start, endOfWrappedRow(rows, row, texts)).join('')
    else text += `${texts.slice(start).join('').trimEnd()}\n`
  }
  return text
}

/** The text of each column. The second cell of a wide character is empty. */
export function columnTexts(rows: Rows, row: number): string[] {
  const texts: string[] = []
  const lastRun = rows.lines[row]?.runs.at(-1)?.column ?? 0
  for (const { text, columns, style } of rowCells(rows, row)) {
    // Blanks between runs are sent. Where one is not, the terminal counts the character before it as wide.
    // Only a machine that lies sends a control character. Pasted, a line end that nobody sees would run what follows it.
    const shown = text < ' ' ? ' ' : text
    texts.push(style === DEFAULT_CELL_STYLE && texts.length < lastRun ? '' : shown)
    if (columns === 2 && texts.length < rows.columns) texts.push('')
  }
  return texts
}

/** A wide character that had no room left leaves a blank, which belongs to no text. */
export function endOfWrappedRow(rows: Rows, row: number, texts: readonly string[]): number {
  const isMovedOn = texts.at(-1) === ' ' && isWideGrapheme(columnTexts(rows, row + 1)[0] ?? '')
  return isMovedOn ? texts.length - 1 : texts.length
}
