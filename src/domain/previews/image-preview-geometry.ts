/** All lengths are in pixels of the page's style. */
export interface ImageSize {
  width: number
  height: number
}

export interface ImageLayout extends ImageSize {
  imageOffsetX: number
  imageOffsetY: number
}

const MIN_IMAGE_SCALE = 0.1
const MAX_IMAGE_SCALE = 8

export function clampImageScale(scale: number): number {
  return Number.isFinite(scale) ? Math.min(MAX_IMAGE_SCALE, Math.max(MIN_IMAGE_SCALE, scale)) : 1
}

/** Shows the whole image, never larger than it is. */
export function fitImageScale(image: ImageSize, viewport: ImageSize, padding: number): number {
  if (Math.min(image.width, image.height, viewport.width, viewport.height) <= 0) return 1
  const scaleFor = (available: number, length: number) => Math.max(1, available - 2 * padding) / length
  const across = scaleFor(viewport.width, image.width)
  return clampImageScale(Math.min(1, across, scaleFor(viewport.height, image.height)))
}

/** The space in which the image is scrolled, with the image in its middle. */
export function imagePreviewLayout(
  image: ImageSize,
  viewport: ImageSize,
  scale: number,
  padding: number,
): ImageLayout {
  const [shownWidth, shownHeight] = [image.width * scale, image.height * scale]
  const width = Math.max(viewport.width, shownWidth + 2 * padding)
  const height = Math.max(viewport.height, shownHeight + 2 * padding)
  return { width, height, imageOffsetX: (width - shownWidth) / 2, imageOffsetY: (height - shownHeight) / 2 }
}

/** Whether a part is out of sight. A fitted image may be too large by the rounding of its scale, which is no part. */
export function exceedsViewport(layout: ImageSize, viewport: ImageSize): boolean {
  return layout.width - viewport.width >= 1 || layout.height - viewport.height >= 1
}

export interface ImageZoom {
  image: ImageSize
  viewport: ImageSize
  padding: number
  previousScale: number
  nextScale: number
  previousScrollLeft: number
  previousScrollTop: number
  /** The point of the viewport whose part of the image stays under it. */
  focalX: number
  focalY: number
}

export function imageZoomScroll(zoom: ImageZoom): { left: number; top: number } {
  const { image, viewport, padding, previousScale, nextScale, focalX, focalY } = zoom
  const { previousScrollLeft, previousScrollTop } = zoom
  if (previousScale <= 0) return { left: previousScrollLeft, top: previousScrollTop }
  const previous = imagePreviewLayout(image, viewport, previousScale, padding)
  const next = imagePreviewLayout(image, viewport, nextScale, padding)
  const scrolled = (scroll: number, focal: number, offset: number, nextOffset: number) =>
    nextOffset + ((scroll + focal - offset) / previousScale) * nextScale - focal
  return {
    left: scrolled(previousScrollLeft, focalX, previous.imageOffsetX, next.imageOffsetX),
    top: scrolled(previousScrollTop, focalY, previous.imageOffsetY, next.imageOffsetY),
  }
}

/** The scale after a turn of the wheel. */
export function nextImageScale(scale: number, deltaY: number): number {
  return clampImageScale(Number.isFinite(deltaY) ? scale * Math.exp(-deltaY * 0.002) : scale)
}
