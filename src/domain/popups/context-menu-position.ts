/** How far popups stay away from the window's edges. */
export const VIEWPORT_MARGIN = 8

interface Point {
  x: number
  y: number
}

interface Size {
  width: number
  height: number
}

/** Where a menu opens: at the pointer, moved inward as far as it takes to be seen whole. */
export function contextMenuPosition(pointer: Point, menu: Size, window: Size): { left: number; top: number } {
  return {
    left: within(pointer.x, menu.width, window.width),
    top: within(pointer.y, menu.height, window.height),
  }
}

function within(start: number, length: number, room: number): number {
  return Math.max(VIEWPORT_MARGIN, Math.min(start, room - VIEWPORT_MARGIN - length))
}
