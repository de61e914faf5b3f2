import { graphemeCells } from '../../../../domain/terminals/cells'
import type { TerminalGrid, TerminalRun } from '../../../../domain/terminals/grid'
import { STYLE_FLAGS } from '../../../../domain/terminals/style-flags'
import type { CellPoint } from '../cell-point'

/**
 * Some programs hide the terminal's cursor and draw their own, as one character in inverse video. The grid's cursor
 * is moved there: it stays hidden, but composed text appears at the right place.
 */
export function adoptInverseCursor(grid: TerminalGrid): TerminalGrid {
  const { cursor } = grid
  if (!cursor || cursor.visible) return grid
  if (grid.lines[cursor.row]?.runs.some(({ text }) => text.trim() !== '')) return grid
  const point = onlyInverseCell(grid)
  return point ? { ...grid, cursor: { ...cursor, ...point, pendingWrap: false } } : grid
}

function onlyInverseCell({ lines, columns }: TerminalGrid): CellPoint | undefined {
  let found: CellPoint | undefined
  for (const [row, { runs }] of lines.entries()) {
    for (const run of runs) {
      if (!(run.style.flags & STYLE_FLAGS.inverse)) continue
      if (found || !isOneGrapheme(run)) return undefined
      found = { row, column: run.column }
    }
  }
  return found && found.column < columns ? found : undefined
}

function isOneGrapheme({ text }: TerminalRun): boolean {
  return graphemeCells(text).length === 1
}
