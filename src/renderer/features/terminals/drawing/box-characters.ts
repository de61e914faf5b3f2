import { drawBlock } from './block-characters'
import type { CellBox } from './cell-box'
import { drawLines } from './line-characters'
import { drawPlayerSign } from './player-signs'
import { drawPromptArrow } from './prompt-arrows'

/** The sign ⎿, with which agents lead to an answer. Only fonts for Asian languages have it, twice as wide. */
const ANSWER_CORNER = 0x23bf
const CORNER = 0x2514
/** The sign ⬝ in OpenCode's spinner, which few fonts have. */
const VERY_SMALL_SQUARE = 0x2b1d

/**
 * Draws box lines and blocks, which have to meet their neighbours. A font's would leave seams, since they are neither
 * as high as a row nor on whole pixels. False for characters that are left to the font.
 */
export function drawBoxCharacter(context: CanvasRenderingContext2D, code: number, box: CellBox): boolean {
  if (code === ANSWER_CORNER) return drawLines(context, CORNER, box)
  if (code >= 0x23f4 && code <= 0x23fa) {
    drawPlayerSign(context, code, box)
    return true
  }
  if (code >= 0xe0b0 && code <= 0xe0b3) {
    drawPromptArrow(context, code, box)
    return true
  }
  if (code === VERY_SMALL_SQUARE) {
    const side = Math.max(1, Math.round(box.width / 4))
    context.fillRect(
      box.left + Math.round((box.width - side) / 2),
      Math.round(box.height * 0.54 - side / 2),
      side,
      side,
    )
    return true
  }
  if (code < 0x2500 || code > 0x259f) return false
  if (code < 0x2580) return drawLines(context, code, box)
  drawBlock(context, code, box)
  return true
}
