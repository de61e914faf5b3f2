import type { WorkbenchPlacement } from './split-tree'

/** From here outwards, as a share of the way from centre to edge, a pointer docks beside the whole group. */
const EDGE_SHARE = 0.72

interface Rectangle {
  left: number
  top: number
  width: number
  height: number
}

/** The side of the rectangle to which the pointer is nearest, seen from its centre. */
export function dropSide(rectangle: Rectangle, x: number, y: number): WorkbenchPlacement {
  const { across, down } = shareFromCentre(rectangle, x, y)
  if (Math.abs(across) >= Math.abs(down)) return across < 0 ? 'LEFT' : 'RIGHT'
  return down < 0 ? 'UP' : 'DOWN'
}

/** The side that the pointer is close to, null in the inner part. */
export function edgeDropSide(rectangle: Rectangle, x: number, y: number): WorkbenchPlacement | null {
  const { across, down } = shareFromCentre(rectangle, x, y)
  return Math.max(Math.abs(across), Math.abs(down)) < EDGE_SHARE ? null : dropSide(rectangle, x, y)
}

function shareFromCentre({ left, top, width, height }: Rectangle, x: number, y: number) {
  return {
    across: (x - left - width / 2) / Math.max(width / 2, 1),
    down: (y - top - height / 2) / Math.max(height / 2, 1),
  }
}
