import type { BrowserElementDescriptor, BrowserRegionSummary, PageBox } from './page-observation'
import { browserRegionPosition } from './region-position'

export interface Point {
  x: number
  y: number
}

/** Where the viewport of an embedded document begins in that of the page, and how large its pixels are drawn there. */
export interface FrameOffset extends Point {
  scaleX: number
  scaleY: number
}

interface Size {
  width: number
  height: number
}

const REGION_NAME_MAX = 80

export function offsetPoint({ x, y }: Point, offset: FrameOffset): Point {
  return { x: x * offset.scaleX + offset.x, y: y * offset.scaleY + offset.y }
}

/** The other way round. */
export function pointWithin({ x, y }: Point, offset: FrameOffset): Point {
  return { x: (x - offset.x) / offset.scaleX, y: (y - offset.y) / offset.scaleY }
}

export function offsetBox(box: PageBox, offset: FrameOffset): PageBox {
  const { scaleX, scaleY } = offset
  return { ...offsetPoint(box, offset), width: box.width * scaleX, height: box.height * scaleY }
}

/** A control of an embedded document, in the viewport of the page. */
export function offsetBrowserElement(
  element: BrowserElementDescriptor,
  offset: FrameOffset,
  viewport: Size,
): BrowserElementDescriptor {
  const place = offsetPoint(element, offset)
  const [x, y] = [Math.round(place.x), Math.round(place.y)]
  const isOutside = x < 0 || y < 0 || x >= viewport.width || y >= viewport.height
  return { ...element, x, y, ...(isOutside && { offscreen: true }) }
}

export function offsetRegion(
  region: BrowserRegionSummary,
  host: string,
  offset: FrameOffset,
  viewport: Size,
): BrowserRegionSummary {
  const name = `${region.name || region.tag} · frame ${host}`.slice(0, REGION_NAME_MAX)
  const box = offsetBox(region.box, offset)
  return { ...region, name, box, ...browserRegionPosition(box, viewport) }
}

/** What of a frame's box the viewport shows, in whole pixels; nothing when that is none. */
export function clippedBox(boxInFrame: PageBox, offset: FrameOffset, viewport: Size): PageBox | undefined {
  const box = offsetBox(boxInFrame, offset)
  const x = Math.max(0, Math.floor(box.x))
  const y = Math.max(0, Math.floor(box.y))
  const right = Math.min(viewport.width, Math.ceil(box.x + box.width))
  const bottom = Math.min(viewport.height, Math.ceil(box.y + box.height))
  return right > x && bottom > y ? { x, y, width: right - x, height: bottom - y } : undefined
}
