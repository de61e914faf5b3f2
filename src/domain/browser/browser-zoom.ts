const MIN_BROWSER_ZOOM_FACTOR = 0.5
const MAX_BROWSER_ZOOM_FACTOR = 3
const BROWSER_ZOOM_STEP = 1.2

/** The page zoom after one step of the wheel or of a key; upwards is a negative number, as the wheel has it. */
export function nextBrowserZoomFactor(current: number, deltaY: number): number {
  if (!Number.isFinite(current) || !Number.isFinite(deltaY) || deltaY === 0) return current
  const next = deltaY < 0 ? current * BROWSER_ZOOM_STEP : current / BROWSER_ZOOM_STEP
  return Math.min(MAX_BROWSER_ZOOM_FACTOR, Math.max(MIN_BROWSER_ZOOM_FACTOR, next))
}
