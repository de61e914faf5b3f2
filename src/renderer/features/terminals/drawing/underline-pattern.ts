/*
 * Draws the underlines that are not plain lines as one stroked path, clipped to the cell's height
 * and to the span from `left` to `right`, and leaves the context's state as it was.
 */
import type { CellMetrics } from './cell-metrics'

/** Strokes a curly (3), dotted (4) or dashed (5) underline, in the context's stroke colour. */
export function strokeUnderlinePattern(
  context: CanvasRenderingContext2D,
  underline: number,
  { left, right, top }: { left: number; right: number; top: number },
  cell: CellMetrics,
  pixelRatio: number,
): void {
  const thickness = Math.max(1, Math.round(pixelRatio))
  const y = top + thickness / 2
  context.save()
  context.beginPath()
  context.rect(left, 0, right - left, cell.height)
  context.clip()
  context.beginPath()
  context.moveTo(left, y)
  context.lineWidth = thickness
  if (underline === 3) {
    const amplitude = Math.max(pixelRatio, 0.06 * cell.height)
    const period = Math.max(4 * pixelRatio, 0.75 * cell.width)
    // One point for each pixel makes the curve. The phase starts anew at `left`.
    for (let x = 1; x <= right - left; x++) {
      context.lineTo(left + x, y + Math.sin((x / period) * 2 * Math.PI) * amplitude)
    }
  } else {
    if (underline === 4) context.lineCap = 'round'
    // Round caps add half a thickness to both ends of a dot: at thickness 2, a dash of 2 and a gap
    // of 4 look like 4 and 2.
    context.setLineDash((underline === 4 ? [1, 2] : [4, 3]).map(length => length * thickness))
    context.lineTo(right, y)
  }
  context.stroke()
  context.restore()
}
