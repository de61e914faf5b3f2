import { putNewest } from '../../../../domain/collections'
import type { TerminalGrid } from '../../../../domain/terminals/grid'
import { lastRowOfLine } from '../logical-line'
import { linksOfLine, mayHoldLinks } from './line-links'
import { moveLink, type TerminalLink } from './terminal-link'
import { withContinuation } from './wrapped-path'

const MOST_KNOWN_LINES = 4096

/** Lines that have been read already, with their links as if they began in the first row; the least used one first. */
const knownLines = new Map<string, readonly TerminalLink[]>()

/** All links on a screen. Lines that any pane has shown before cost next to nothing. */
export function findGridLinks(grid: TerminalGrid): TerminalLink[] {
  const links: TerminalLink[] = []
  for (let row = 0; row < grid.rows; row++) {
    const lastRow = lastRowOfLine(grid, row)
    for (const link of knownLinks(grid, row, lastRow)) links.push(moveLink(link, row))
    row = lastRow
  }
  return links.map(link => withContinuation(grid, link))
}

function knownLinks(grid: TerminalGrid, firstRow: number, lastRow: number): readonly TerminalLink[] {
  const lines = grid.lines.slice(firstRow, lastRow + 1)
  if (!lines.some(mayHoldLinks)) return []
  const key = JSON.stringify([
    grid.columns,
    ...lines.map(({ runs }) => runs.flatMap(({ column, text, hyperlink }) => [column, text, hyperlink])),
  ])
  const links = knownLines.get(key) ?? linksOfLine({ ...grid, lines }, 0, lines.length - 1)
  putNewest(knownLines, key, links, MOST_KNOWN_LINES)
  return links
}
