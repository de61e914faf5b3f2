/*
 * Cuts a rectangle, given in viewport pixels, out of a picture whose own resolution may differ
 * from the viewport's. The area is checked, clamped to the viewport, scaled to picture pixels and
 * drawn on a canvas of just that size, which is then encoded as PNG. The returned width and height
 * are those of the canvas, not of the area asked for.
 */
import type { BrowserReviewCapture } from '../../../../domain/browser/browser-review'
import type { BrowserBounds } from '../../../../domain/browser/browser-view'
import { t } from '../../../../locales/i18n'
import { pngCaptureBytes } from '../../prompts/png-capture'

const SMALLEST_AREA_PX = 2

/** Cuts an area out of a picture that fills a viewport of that size. */
export async function cropCapture(
  picture: string,
  area: BrowserBounds,
  viewport: { width: number; height: number },
): Promise<BrowserReviewCapture> {
  const measures = [area.x, area.y, area.width, area.height, viewport.width, viewport.height]
  if (!measures.every(Number.isFinite) || viewport.width <= 0 || viewport.height <= 0) {
    throw new Error('The browser viewport is unavailable.')
  }
  const image = new Image()
  image.src = picture
  await image.decode()
  // Both edges are clamped rather than the size, so an overhanging area loses just what lies
  // outside: x -20 with width 100 gives left 0 and width 80.
  const within = (place: number, end: number) => Math.min(end, Math.max(0, place))
  const [left, top] = [within(area.x, viewport.width), within(area.y, viewport.height)]
  const width = within(area.x + area.width, viewport.width) - left
  const height = within(area.y + area.height, viewport.height) - top
  if (width < SMALLEST_AREA_PX || height < SMALLEST_AREA_PX) {
    throw new Error(t('browser.review.errors.captureEmpty'))
  }
  const [scaleX, scaleY] = [image.naturalWidth / viewport.width, image.naturalHeight / viewport.height]
  const canvas = document.createElement('canvas')
  // With a picture 1600 wide for a viewport of 800, an area 50 wide becomes 100 canvas pixels. The
  // floor of 1 keeps a much reduced picture from rounding to an empty canvas.
  canvas.width = Math.max(1, Math.round(width * scaleX))
  canvas.height = Math.max(1, Math.round(height * scaleY))
  const pen = canvas.getContext('2d')
  if (!pen) throw new Error(t('browser.review.errors.captureFailed'))
  const source = [left * scaleX, top * scaleY, width * scaleX, height * scaleY] as const
  pen.drawImage(image, ...source, 0, 0, canvas.width, canvas.height)
  const dataURL = canvas.toDataURL('image/png')
  pngCaptureBytes(dataURL)
  return { dataURL, width: canvas.width, height: canvas.height }
}
