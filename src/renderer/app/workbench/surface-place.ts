import type { CSSProperties } from 'react'

/*
 * The split tree keeps a place for each view, and the view's surface lies over it. The browser's own layout keeps the
 * two together, as an anchor and what is positioned by it: nothing is measured, and both move in the same frame.
 */

export function placeOf(leafId: string): CSSProperties {
  return { anchorName: anchorOf(leafId) }
}

export function overPlaceOf(leafId: string): CSSProperties {
  return { positionAnchor: anchorOf(leafId) }
}

function anchorOf(leafId: string): string {
  return `--surface-${CSS.escape(leafId)}`
}
