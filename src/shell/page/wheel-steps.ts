const PAUSE_MS = 200
/** What a pinch tells while it magnifies as much as one step of the zoom. */
const STEP_PIXELS = 18

let movedPixels = 0
let movedAt = Number.NEGATIVE_INFINITY

/**
 * Whether a movement counts where the wheel goes step by step. Touchpads tell of each pixel, and of a pinch as if Control
 * were held. The first one counts at once, since a wheel may tell no more.
 */
export function isWheelStep({ deltaY, timeStamp }: Pick<WheelEvent, 'deltaY' | 'timeStamp'>): boolean {
  const isFirst = timeStamp - movedAt > PAUSE_MS
  movedAt = timeStamp
  movedPixels += deltaY
  if (!isFirst && Math.abs(movedPixels) < STEP_PIXELS) return false
  movedPixels = 0
  return true
}
