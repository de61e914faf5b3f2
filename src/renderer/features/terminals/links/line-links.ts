/*
 * Turns the rows of a logical line into one text, looks for links in it, and maps what it finds
 * back to places on the grid. Links set by the program come first and displace those found in the
 * text beneath them. In between, all places are offsets in UTF-16 units with an exclusive end;
 * rows and columns return in the last step.
 */
import { textColumns } from '../../../../domain/terminals/cells'
import { findTerminalResources } from '../../../../domain/terminals/find-terminal-resources'
import type { TerminalGrid, TerminalRow } from '../../../../domain/terminals/grid'
import {
  explicitTerminalResource,
  type TerminalResource,
} from '../../../../domain/terminals/terminal-resource'
import { columnTexts, endOfWrappedRow } from '../selection/selected-text'
import { type TextCell, textCells } from '../text-cells'
import type { TerminalLink } from './terminal-link'

/** Far cheaper than to look for links, of which most lines have none. */
export function mayHoldLinks({ runs }: TerminalRow): boolean {
  // A caller may skip a line for which this is false, so a form of link with neither sign has to
  // be let in here.
  return runs.some(({ text, hyperlink }) => hyperlink || text.includes('/') || text.includes('.'))
}

/** The links of one logical line, which may go over several rows: those of the program, and those in its text. */
export function linksOfLine(grid: TerminalGrid, firstRow: number, lastRow: number): TerminalLink[] {
  const cells = lineCells(grid, firstRow, lastRow)
  const text = cells.map(cell => cell.text).join('')
  const hyperlinks = findHyperlinks(grid, cells)
  // Ends are exclusive, so links that merely touch do not clash. One overlapping candidate is
  // enough to drop the whole resource.
  const isLinkedAlready = ({ candidates }: TerminalResource) =>
    candidates.some(({ start, end }) => hyperlinks.some(linked => start < linked.end && linked.start < end))
  const resources = [
    ...hyperlinks.flatMap(({ target, start, end }) => explicitTerminalResource(target, start, end) ?? []),
    ...findTerminalResources(text).filter(resource => !isLinkedAlready(resource)),
  ]
  if (resources.length === 0) return []

  /** The cell of each UTF-16 unit of the text. */
  const cellOf = cells.flatMap(cell => Array.from({ length: cell.text.length }, () => cell))
  return resources.map(({ kind, candidates, preferred }) => ({
    kind,
    preferred,
    candidates: candidates.map(({ value, start, end }) => {
      const { row, column: startColumn } = cellOf[start]!
      // The end is exclusive, so the last cell belongs to the unit before it. An empty candidate
      // at offset 0 would find no cell and throw.
      const { row: endRow, endColumn } = cellOf[end - 1]!
      return { value, range: { text: text.slice(start, end), row, startColumn, endRow, endColumn } }
    }),
  }))
}

function lineCells(grid: TerminalGrid, firstRow: number, lastRow: number): TextCell[] {
  const cells: TextCell[] = []
  for (let row = firstRow; row <= lastRow; row++) {
    // Leaves out the blank at the end of a row where a wide letter had no room; it would split the
    // path.
    const end = row < lastRow ? endOfWrappedRow(grid, row, columnTexts(grid, row)) : grid.columns
    cells.push(...textCells(grid, row).filter(({ column }) => column < end))
  }
  return cells
}

/** What the program itself has linked, with its place in the line's text. */
function findHyperlinks({ lines }: TerminalGrid, cells: readonly TextCell[]) {
  const found: { target: string; start: number; end: number }[] = []
  if (!lines.some(({ runs }) => runs.some(({ hyperlink }) => hyperlink))) return found
  let start = 0
  for (const { row, column, text } of cells) {
    const end = start + text.length
    const target = hyperlinkAt(lines[row], column)
    const last = found.at(-1)
    // Adjoining cells with the same target grow into one link, also across rows. Unlinked cells
    // between them start another.
    if (target && last?.target === target && last.end === start) last.end = end
    else if (target) found.push({ target, start, end })
    start = end
  }
  return found
}

function hyperlinkAt(line: TerminalRow | undefined, column: number): string | undefined {
  const run = line?.runs.findLast(({ column: start }) => start <= column)
  return run?.hyperlink && column < run.column + textColumns(run.text) ? run.hyperlink : undefined
}
