/*
 * Turns a box and a viewport into a phrase such as "below +120px left" and a flag that is true
 * when at least part of the box shows.
 */
import type { PageBox } from './page-observation'

/** Where a box lies as seen from the viewport, in words. */
export function browserRegionPosition(
  { x, y, width, height }: PageBox,
  viewport: { width: number; height: number },
): { position: string; inView: boolean } {
  const isLevel = y + height > 0 && y < viewport.height
  const inView = isLevel && x + width > 0 && x < viewport.width
  const centre = x + width / 2
  // The centre decides, by thirds: in a viewport 900 wide, 299 is left, 300 to 599 center, 600
  // right.
  const across = centre < viewport.width / 3 ? 'left' : centre < (viewport.width * 2) / 3 ? 'center' : 'right'
  return { position: `${vertical()} ${across}`, inView }

  function vertical(): string {
    if (inView) return 'in view'
    if (y + height <= 0) return distance('above -', -(y + height)) ?? 'just above'
    if (y >= viewport.height) return distance('below +', y - viewport.height) ?? 'just below'
    // Level with the viewport, but wholly to its left or right.
    return 'outside view'
  }
}

function distance(side: string, pixels: number): string | undefined {
  // Steps of ten: 34 gives 30, while 4 gives 0 and so the caller's "just above" or "just below".
  const rounded = Math.round(pixels / 10) * 10
  return rounded === 0 ? undefined : `${side}${rounded}px`
}
