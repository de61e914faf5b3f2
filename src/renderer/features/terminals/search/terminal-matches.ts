import { graphemes } from '../../../../domain/terminals/cells'
import type { SearchHighlight } from '../drawing/overlay-spans'
import { firstRowOf, type TerminalFrame } from '../frames/terminal-frame'
import { textCells } from '../text-cells'

export interface TerminalMatch {
  /** Counted from the terminal's first row, so that output does not change it. */
  row: bigint
  startColumn: number
  /** The first column behind the match. */
  endColumn: number
  /** All that stands in its row. */
  rowText: string
  /** The first row of the screenful in which it was found. */
  pageRow: bigint
}

/** The matches in the rows that a frame shows, from top to bottom. Case makes no difference. */
export function findMatches(frame: TerminalFrame, query: string): TerminalMatch[] {
  const wanted = graphemes(query)
    .map(grapheme => grapheme.toLocaleLowerCase())
    .join('')
  if (wanted === '') return []
  const pageRow = firstRowOf(frame)
  return Array.from({ length: frame.grid.rows }, (_, row) =>
    findInRow(frame, row, wanted).map(found => ({ ...found, row: pageRow + BigInt(row), pageRow })),
  ).flat()
}

/** What of the matches a frame shows. */
export function visibleHighlights(
  matches: readonly TerminalMatch[],
  active: TerminalMatch | undefined,
  frame: TerminalFrame,
): SearchHighlight[] {
  const firstRow = firstRowOf(frame)
  const endRow = firstRow + BigInt(frame.grid.rows)
  return matches
    .filter(({ row }) => row >= firstRow && row < endRow)
    .map(match => ({
      row: Number(match.row - firstRow),
      startColumn: match.startColumn,
      endColumn: match.endColumn,
      active: match === active,
    }))
}

/** The match that stands for an earlier one after the program has drawn its screen anew. */
export function nearestMatch(
  matches: readonly TerminalMatch[],
  earlier: TerminalMatch | undefined,
): TerminalMatch | undefined {
  if (!earlier) return matches[0]
  const moved = matches.filter(
    ({ rowText, startColumn, endColumn }) =>
      rowText === earlier.rowText && startColumn === earlier.startColumn && endColumn === earlier.endColumn,
  )
  const candidates = moved.length > 0 ? moved : matches
  return candidates.toSorted((one, other) => distance(one, earlier) - distance(other, earlier))[0]
}

function findInRow({ grid }: TerminalFrame, row: number, wanted: string) {
  const cells = textCells(grid, row)
  // A letter may get longer in lower case, so each of the text's units remembers its cell.
  let text = ''
  const cellOf: number[] = []
  for (const [index, cell] of cells.entries()) {
    const lower = cell.text.toLocaleLowerCase()
    for (let unit = 0; unit < lower.length; unit++) cellOf.push(index)
    text += lower
  }
  const found: { startColumn: number; endColumn: number; rowText: string }[] = []
  for (let start = text.indexOf(wanted); start >= 0; start = text.indexOf(wanted, start + wanted.length)) {
    const { column: startColumn } = cells[cellOf[start]!]!
    const { endColumn } = cells[cellOf[start + wanted.length - 1]!]!
    found.push({ startColumn, endColumn, rowText: text })
  }
  return found
}

function distance(one: TerminalMatch, other: TerminalMatch): number {
  return (
    Math.abs(Number(one.row - other.row)) * 1000 +
    Math.abs(one.startColumn - other.startColumn) * 10 +
    Math.abs(one.endColumn - other.endColumn)
  )
}
