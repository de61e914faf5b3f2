import type { ImageSize } from './image-preview-geometry'

/** The longest edge of a copy that is drawn anew. */
const MAX_RASTER_EDGE = 8192

/** For an image that has no size of its own. */
export const DEFAULT_VECTOR_EDGE = 1024

/** As many as the largest cameras take. */
const MOST_PIXELS = 210_000_000

/** A picture of a few kilobytes can unpack to gigabytes, for which the whole window would wait. A drawing never does. */
export function unpacksTooLarge({ width, height }: ImageSize, contentType: string): boolean {
  return contentType !== 'image/svg+xml' && width * height > MOST_PIXELS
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
