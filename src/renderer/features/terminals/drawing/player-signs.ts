import type { CellBox } from './cell-box'

/** The signs ⏴ ⏵ ⏶ ⏷ ⏸ ⏹ ⏺, which agents print all the time. Most systems have them only as emoji, or not at all. */
export function drawPlayerSign(context: CanvasRenderingContext2D, code: number, box: CellBox): void {
  const radius = 0.44 * Math.min(box.width, box.height)
  const x = box.left + box.width / 2
  const y = box.height * 0.54
  context.beginPath()
  if (code === 0x23fa) context.arc(x, y, radius, 0, 2 * Math.PI)
  else if (code === 0x23f9) context.rect(x - radius, y - radius, 2 * radius, 2 * radius)
  else if (code === 0x23f8)
    for (const left of [-1, 0.3]) context.rect(x + left * radius, y - radius, 0.7 * radius, 2 * radius)
  else {
    const [right, down] = DIRECTIONS[code - 0x23f4]!
    context.moveTo(x + right * radius, y + down * radius)
    for (const side of [-1, 1])
      context.lineTo(x + (side * down - 0.7 * right) * radius, y + (side * right - 0.7 * down) * radius)
  }
  context.fill()
}

const DIRECTIONS = [
  [-1, 0],
  [1, 0],
  [0, -1],
  [0, 1],
] as const
