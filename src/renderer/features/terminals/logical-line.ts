import type { TerminalGrid } from '../../../domain/terminals/grid'

/** A line that is longer than a row goes on in the following ones. */
export function firstRowOfLine(grid: TerminalGrid, row: number): number {
  let first = row
  while (first > 0 && grid.lines[first - 1]?.wrapped) first--
  return first
}

export function lastRowOfLine(grid: TerminalGrid, row: number): number {
  let last = row
  while (last + 1 < grid.rows && grid.lines[last]?.wrapped) last++
  return last
}
