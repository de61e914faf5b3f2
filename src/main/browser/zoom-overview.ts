import { ZOOM_CARD, type ZoomOverviewGeometry } from '../../domain/browser/zoom-overview'
import { isPlainRecord } from '../../domain/plain-record'
import { isCoordinate } from './browser-checks'

const PICTURE_START = 'data:image/png;base64,'
const LONGEST_PICTURE = 100_000

/** What a page tells of itself is believed only as far as it makes sense. */
export function readZoomOverview(value: unknown): ZoomOverviewGeometry | undefined {
  if (!isPlainRecord(value)) return undefined
  const { scale, x, y, width, height } = value
  const isPart = (part: unknown): part is number => isCoordinate(part) && part >= 0 && part <= 1
  return isCoordinate(scale) && scale > 0 && isPart(x) && isPart(y) && isPart(width) && isPart(height)
    ? { scale, x, y, width, height }
    : undefined
}

/** Whether this is a picture of the very size that the card has. */
export function isZoomCard(value: unknown): value is string {
  if (typeof value !== 'string' || value.length >= LONGEST_PICTURE || !value.startsWith(PICTURE_START)) {
    return false
  }
  const png = Buffer.from(value.slice(PICTURE_START.length), 'base64')
  const { width, height, pixelRatio } = ZOOM_CARD
  // Every PNG begins with its signature and a header that has the size.
  return (
    png.length > 24 &&
    png.toString('latin1', 0, 8) === '\x89PNG\r\n\x1a\n' &&
    png.readUInt32BE(16) === width * pixelRatio &&
    png.readUInt32BE(20) === height * pixelRatio
  )
}
