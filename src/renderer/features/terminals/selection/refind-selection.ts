import type { TerminalGrid } from '../../../../domain/terminals/grid'
import { terminalSelectionText } from './selected-text'
import { inReadingOrder, type TerminalSelection } from './terminal-selection'

/** Where a program that scrolls its own screen has moved a selected text: the nearest row above or below. */
export function refindSelection(
  grid: TerminalGrid,
  text: string,
  previous: TerminalSelection,
): TerminalSelection | undefined {
  const [first, last] = inReadingOrder(previous)
  if (text === '' || Math.max(first.column, last.column) >= grid.columns) return undefined
  for (let distance = 0; distance < grid.rows; distance++) {
    for (const shift of distance === 0 ? [0] : [-distance, distance]) {
      if (first.row + shift < 0 || last.row + shift >= grid.rows) continue
      const moved = {
        anchor: { ...first, row: first.row + shift },
        focus: { ...last, row: last.row + shift },
      }
      if (terminalSelectionText(grid, moved) === text) return moved
    }
  }
  return undefined
}
