import type { TerminalResource } from '../../../../domain/terminals/terminal-resource'
import type { CellPoint } from '../cell-point'
import type { LinkRange } from '../drawing/overlay-spans'

/** Something on a terminal's screen that can be opened, with its readings as in `TerminalResource`. */
export interface TerminalLink {
  kind: TerminalResource['kind']
  candidates: readonly LinkCandidate[]
  preferred: number
}

export interface LinkCandidate {
  value: string
  range: LinkRange
}

/** A fresh scan makes new links, of which some are those of before. */
export function isSameLink(one: TerminalLink, other: TerminalLink | undefined): boolean {
  return JSON.stringify(one) === JSON.stringify(other)
}

export function containsCell(range: LinkRange, { row, column }: CellPoint): boolean {
  const isBehindStart = row > range.row || (row === range.row && column >= range.startColumn)
  const isBeforeEnd = row < range.endRow || (row === range.endRow && column < range.endColumn)
  return isBehindStart && isBeforeEnd
}

/** The link so many rows further down. */
export function moveLink({ candidates, ...link }: TerminalLink, rows: number): TerminalLink {
  return {
    ...link,
    candidates: candidates.map(({ value, range }) => ({
      value,
      range: { ...range, row: range.row + rows, endRow: range.endRow + rows },
    })),
  }
}
