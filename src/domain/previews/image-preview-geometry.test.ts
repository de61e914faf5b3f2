/*
 * Checks the arithmetic of fitting, scrolling and zooming an image. A fitted scale goes into the
 * layout, whose size tells whether the image can be moved. For the wheel, each turn takes the
 * scale and scroll that the turn before left, so errors would add up.
 */
import { expect, test } from 'vitest'
import {
  exceedsViewport,
  fitImageScale,
  imagePreviewLayout,
  imageZoomScroll,
  nextImageScale,
} from './image-preview-geometry'

const viewport = { width: 1000, height: 800 }

test.each([
  [4000, 3000, 0.24],
  [100, 100, 1],
  [100, 7600, 0.1],
  [50_000, 10, 0.1],
  [0, 100, 1],
])('an image of %i × %i fits at %f', (width, height, scale) => {
  // For 4000 × 3000, the width gives 960 / 4000 = 0.24 and the height 760 / 3000, and the smaller
  // wins. A width of 50,000 would need 0.0192, which the lower limit raises to 0.1.
  expect(fitImageScale({ width, height }, viewport, 20)).toBe(scale)
})

test.each([
  // Multiplied again, the scale gives a little more than the width.
  [1500, 100, false],
  [50_000, 10, true],
])('a fitted image of %i × %i can be moved: %s', (width, height, expected) => {
  const [image, view] = [
    { width, height },
    { width: 800, height: 600 },
  ]
  const layout = imagePreviewLayout(image, view, fitImageScale(image, view, 20), 20)
  expect(layout.width).toBeGreaterThan(view.width)
  expect(exceedsViewport(layout, view)).toBe(expected)
})

test('the wheel keeps the point under the pointer in its place, within the limits', () => {
  const image = { width: 4000, height: 3000 }
  const [focalX, focalY] = [700, 300]
  const pointUnderFocus = (scale: number, scroll: { left: number; top: number }) => {
    const { imageOffsetX, imageOffsetY } = imagePreviewLayout(image, viewport, scale, 20)
    return [(scroll.left + focalX - imageOffsetX) / scale, (scroll.top + focalY - imageOffsetY) / scale]
  }
  let [scale, scroll] = [0.24, { left: 0, top: 0 }]
  // At 0.24 the offsets are 20 and 40, so the point is 680 / 0.24 across and 260 / 0.24 down.
  const point = pointUnderFocus(scale, scroll)
  for (const deltaY of [-100, -700, 50]) {
    const nextScale = nextImageScale(scale, deltaY)
    scroll = imageZoomScroll({
      image,
      viewport,
      padding: 20,
      previousScale: scale,
      nextScale,
      previousScrollLeft: scroll.left,
      previousScrollTop: scroll.top,
      focalX,
      focalY,
    })
    scale = nextScale
    for (const [axis, length] of pointUnderFocus(scale, scroll).entries())
      expect(length).toBeCloseTo(point[axis]!)
  }
  expect([nextImageScale(7, -1000), nextImageScale(1, 5000), nextImageScale(2, Number.NaN)]).toEqual([
    8, 0.1, 2,
  ])
})
