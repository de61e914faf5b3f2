/*
 * Fills blocks, shades and quadrants as rectangles. A character's code becomes parts in eighths of
 * the cell, which are then scaled to device pixels; shades fill the whole cell with less opacity.
 */
import type { CellBox } from './cell-box'

/** U+2580 to U+259F. */
export function drawBlock(context: CanvasRenderingContext2D, code: number, box: CellBox): void {
  const alpha = context.globalAlpha
  if (isShade(code)) context.globalAlpha = (alpha * (code - 0x2590)) / 4
  for (const [left, top, right, bottom] of partsOf(code)) {
    // Edges are rounded rather than sizes, so parts that share an edge meet without a gap: in a
    // cell 9 pixels wide, the halves run from 0 to 5 and from 5 to 9.
    const x = Math.round((left * box.width) / 8)
    const y = Math.round((top * box.height) / 8)
    const width = Math.round((right * box.width) / 8) - x
    context.fillRect(box.left + x, y, width, Math.round((bottom * box.height) / 8) - y)
  }
  context.globalAlpha = alpha
}

function isShade(code: number): boolean {
  return code >= 0x2591 && code <= 0x2593
}

/** Left, top, right and bottom in eighths of the cell. */
type Part = readonly [number, number, number, number]

function partsOf(code: number): readonly Part[] {
  if (code === 0x2580) return [[0, 0, 8, 4]]
  if (code <= 0x2588) return [[0, 0x2588 - code, 8, 8]]
  if (code <= 0x258f) return [[0, 0, 0x2590 - code, 8]]
  if (code === 0x2590) return [[4, 0, 8, 8]]
  if (isShade(code)) return [[0, 0, 8, 8]]
  if (code === 0x2594) return [[0, 0, 8, 1]]
  if (code === 0x2595) return [[7, 0, 8, 8]]
  return QUADRANTS.filter((_, index) => QUADRANT_BITS[code - 0x2596]! & (1 << index))
}

const QUADRANTS: readonly Part[] = [
  [0, 0, 4, 4],
  [4, 0, 8, 4],
  [0, 4, 4, 8],
  [4, 4, 8, 8],
]
/**
 * Bit 0 is the first quadrant above, bit 3 the last: 13 is 1 + 4 + 8, all but the upper right.
 */
const QUADRANT_BITS = [4, 8, 1, 13, 9, 7, 11, 2, 6, 14]
