/*
 * Checks the bounds on what a page reports about its zoom, with real PNGs of chosen sizes as data
 * URLs.
 */
import { PNG } from 'pngjs'
import { expect, test } from 'vitest'
import { isZoomCard, readZoomOverview } from './zoom-overview'

const picture = (width: number, height: number) =>
  `data:image/png;base64,${PNG.sync.write(new PNG({ width, height })).toString('base64')}`

test('only what a page could have measured and painted is shown', () => {
  expect(isZoomCard(picture(344, 276))).toBe(true)
  // In turn: a wrong width, no bytes after the prefix, no picture at all, and a right picture
  // padded to the 100,000 letters that are already too long.
  const others = [
    picture(342, 276),
    'data:image/png;base64,',
    'https://a.test/',
    picture(344, 276).padEnd(1e5),
  ]
  expect(others.filter(isZoomCard)).toEqual([])
  const whole = { scale: 1, x: 0, y: 0, width: 1, height: 1 }
  expect(readZoomOverview(whole)).toEqual(whole)
  for (const wrong of [{ scale: 0 }, { x: -0.1 }, { width: 1.1 }, { y: null }]) {
    expect(readZoomOverview({ ...whole, ...wrong })).toBeUndefined()
  }
})
