import type { CellBox } from './cell-box'

/** U+E0B0 to U+E0B3, between the parts of a prompt: to the right and to the left, each filled and as a line. */
export function drawPromptArrow(context: CanvasRenderingContext2D, code: number, box: CellBox): void {
  const right = box.left + box.width
  const [tail, tip] = code < 0xe0b2 ? [box.left, right] : [right, box.left]
  context.beginPath()
  context.moveTo(tail, 0)
  context.lineTo(tip, box.height / 2)
  context.lineTo(tail, box.height)
  context.strokeStyle = context.fillStyle
  context.lineWidth = Math.max(1, Math.round(box.height / 16))
  if (code % 2 === 0) context.fill()
  else context.stroke()
}
