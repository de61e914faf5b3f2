import type { ReviewWheel } from '../../../../domain/browser/browser-review-geometry'

const LINE_PX = 16

/** What the wheel has turned since the last look: by how much the page moves, and by how much it grows. */
export interface WheelTurns extends ReviewWheel {
  zoomDeltaY: number
}

export const NO_TURNS: WheelTurns = { x: 0, y: 0, deltaX: 0, deltaY: 0, zoomDeltaY: 0 }

export function hasTurned({ deltaX, deltaY, zoomDeltaY }: WheelTurns): boolean {
  return deltaX !== 0 || deltaY !== 0 || zoomDeltaY !== 0
}

export function withTurn(turns: WheelTurns, event: WheelEvent, viewport: DOMRect): WheelTurns {
  const unit =
    event.deltaMode === WheelEvent.DOM_DELTA_LINE
      ? LINE_PX
      : event.deltaMode === WheelEvent.DOM_DELTA_PAGE
        ? viewport.height
        : 1
  const place = { x: event.clientX - viewport.x, y: event.clientY - viewport.y }
  if (event.ctrlKey || event.metaKey) {
    return { ...turns, ...place, zoomDeltaY: turns.zoomDeltaY + event.deltaY * unit }
  }
  return {
    ...turns,
    ...place,
    deltaX: turns.deltaX + event.deltaX * unit,
    deltaY: turns.deltaY + event.deltaY * unit,
  }
}
