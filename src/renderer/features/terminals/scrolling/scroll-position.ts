import type { TerminalFrame } from '../frames/terminal-frame'

/** Where a view stands in its terminal's output, in rows. */
export interface ScrollPosition {
  /** How far above the live screen. */
  offset: number
  maximum: number
  rows: number
}

export function scrollPositionOf({
  offsetFromBottom,
  maximumOffsetFromBottom,
  grid,
}: TerminalFrame): ScrollPosition {
  return { offset: Number(offsetFromBottom), maximum: Number(maximumOffsetFromBottom), rows: grid.rows }
}

const SMALLEST_THUMB = 8

/** In percent of the scrollbar. */
export function scrollThumb({ offset, maximum, rows }: ScrollPosition): { top: number; height: number } {
  const height = Math.max(SMALLEST_THUMB, (rows / (maximum + rows)) * 100)
  const part = maximum === 0 ? 1 : (maximum - offset) / maximum
  return { top: part * (100 - height), height }
}
