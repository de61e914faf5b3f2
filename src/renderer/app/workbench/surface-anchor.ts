import type { CSSProperties } from 'react'

/**
 * A surface is laid over the place that the split tree keeps for it by the browser's own layout: the place is an
 * anchor, and the surface is positioned by it. Nothing has to be measured, and both move in the same frame.
 */
export function surfaceAnchor(leafId: string): CSSProperties {
  return { anchorName: anchorOf(leafId) }
}

export function laidOver(leafId: string): CSSProperties {
  return { positionAnchor: anchorOf(leafId) }
}

function anchorOf(leafId: string): string {
  return `--surface-${CSS.escape(leafId)}`
}
