/** Which part of its document a page shows. */
export interface ZoomOverviewGeometry {
  /** Of the pinch and the page's own zoom together. */
  scale: number
  /** All as parts of the document, from 0 to 1. */
  x: number
  y: number
  width: number
  height: number
}

/** The card that shows it, in CSS pixels and with room for its shadow. */
export const ZOOM_CARD = { width: 172, height: 138, pixelRatio: 2 }

/** Whether so much is out of sight that the card helps. */
export function isMagnified({ scale }: ZoomOverviewGeometry): boolean {
  return scale > 1.01
}
