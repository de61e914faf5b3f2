import type { CellMetrics } from './cell-metrics'

/** Strokes a curly (3), dotted (4) or dashed (5) underline, in the context's stroke colour. */
export function strokeUnderlinePattern(
  context: CanvasRenderingContext2D,
  underline: number,
  { left, right, y }: { left: number; right: number; y: number },
  cell: CellMetrics,
): void {
  context.save()
  context.beginPath()
  context.rect(left, 0, right - left, cell.height)
  context.clip()
  context.beginPath()
  context.lineWidth = 1
  if (underline === 3) {
    const amplitude = Math.max(1, 0.06 * cell.height)
    const period = Math.max(4, 0.75 * cell.width)
    context.moveTo(left, y)
    for (let step = 1; step <= right - left; step++) {
      context.lineTo(left + step, y + Math.sin((step / period) * 2 * Math.PI) * amplitude)
    }
  } else {
    if (underline === 4) context.lineCap = 'round'
    context.setLineDash(underline === 4 ? [1, 2] : [4, 3])
    context.moveTo(left, y)
    context.lineTo(right, y)
  }
  context.stroke()
  context.restore()
}
