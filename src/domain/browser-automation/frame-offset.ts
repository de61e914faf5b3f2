import type { BrowserElementDescriptor, BrowserRegionSummary, PageBox } from './page-observation'
import { browserRegionPosition } from './region-position'

export interface Point {
  x: number
  y: number
}

interface Size {
  width: number
  height: number
}

const REGION_NAME_MAX = 80

/** A control of an embedded document, in the viewport of the page. */
export function offsetBrowserElement(
  element: BrowserElementDescriptor,
  offset: Point,
  viewport: Size,
): BrowserElementDescriptor {
  const x = Math.round(element.x + offset.x)
  const y = Math.round(element.y + offset.y)
  const isOutside = x < 0 || y < 0 || x >= viewport.width || y >= viewport.height
  return { ...element, x, y, ...(isOutside && { offscreen: true }) }
}

export function offsetRegion(
  region: BrowserRegionSummary,
  host: string,
  offset: Point,
  viewport: Size,
): BrowserRegionSummary {
  const name = `${region.name || region.tag} · frame ${host}`.slice(0, REGION_NAME_MAX)
  const box = { ...region.box, x: region.box.x + offset.x, y: region.box.y + offset.y }
  return { ...region, name, box, ...browserRegionPosition(box, viewport) }
}

/** What of a frame's box the viewport shows, in whole pixels; nothing when that is none. */
export function clippedBox(box: PageBox, offset: Point, viewport: Size): PageBox | undefined {
  const x = Math.max(0, Math.floor(box.x + offset.x))
  const y = Math.max(0, Math.floor(box.y + offset.y))
  const right = Math.min(viewport.width, Math.ceil(box.x + box.width + offset.x))
  const bottom = Math.min(viewport.height, Math.ceil(box.y + box.height + offset.y))
  return right > x && bottom > y ? { x, y, width: right - x, height: bottom - y } : undefined
}
