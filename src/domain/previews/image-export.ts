import type { ImageSize } from './image-preview-geometry'

/** The longest edge of a copy that is drawn anew. */
const MAX_RASTER_EDGE = 8192

/** For an image that has no size of its own. */
export const DEFAULT_VECTOR_EDGE = 1024

/** As many as the largest cameras take. */
const MOST_PIXELS = 210_000_000

/** Smaller ones take no noticeable time, however many a document has. */
const LARGE_PIXELS = 32_000_000

/**
 * A picture of a few kilobytes can unpack to gigabytes, for which the whole window would wait. `others` has the pixels of
 * the large ones beside it.
 */
export function unpacksTooLarge(pixels: number, others: Iterable<number> = []): boolean {
  return pixels > 0 && [...others].reduce((sum, count) => sum + count, pixels) > MOST_PIXELS
}

/** A machine may name the type in any way that Chromium knows. */
export function isDrawing(contentType: string): boolean {
  return /^image\/svg/i.test(contentType)
}

/** None for those that are unpacked quickly, and for drawings, which the window does not unpack. */
export function largePixels({ width, height }: ImageSize, contentType: string): number {
  const pixels = isDrawing(contentType) ? 0 : width * height
  return pixels > LARGE_PIXELS ? pixels : 0
}

/** The type under which the page shows the image. */
export function imageMimeType(contentType: string): string | undefined {
  if (contentType === 'image') return 'image/png'
  return contentType.startsWith('image/') ? contentType : undefined
}

/** Large images are drawn smaller, and none larger. */
export function rasterSize({ width, height }: ImageSize): ImageSize {
  if (width <= 0 || height <= 0) return { width: DEFAULT_VECTOR_EDGE, height: DEFAULT_VECTOR_EDGE }
  const scale = Math.min(1, MAX_RASTER_EDGE / Math.max(width, height))
  const scaled = (length: number) => Math.max(1, Math.round(length * scale))
  return { width: scaled(width), height: scaled(height) }
}
