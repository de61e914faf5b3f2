import { drawBlock } from './block-characters'
import { drawLines } from './line-characters'

/** A cell of a row, in device pixels. */
export interface CellBox {
  left: number
  width: number
  height: number
}

/**
 * Draws box lines and blocks, which have to meet their neighbours. A font's would leave seams, since they are neither
 * as high as a row nor on whole pixels. False for characters that are left to the font.
 */
export function drawBoxCharacter(context: CanvasRenderingContext2D, code: number, box: CellBox): boolean {
  if (code < 0x2500 || code > 0x259f) return false
  if (code < 0x2580) return drawLines(context, code, box)
  drawBlock(context, code, box)
  return true
}
