/*
 * Checks how frames are named and told from bot checks, how a box is worded against the viewport,
 * and how a control moves from a frame into the page. All of it works on plain values, without a
 * browser.
 */
import { expect, test } from 'vitest'
import { browserFrameHost, isBrowserChallengeFrame } from './challenge-frames'
import { offsetBrowserElement } from './frame-offset'
import { browserRegionPosition } from './region-position'

// A host counts with its subdomains, but `nothcaptcha.com` merely ends in the same letters; for
// Google the path decides.
test.each([
  ['https://hcaptcha.com/box', true, 'hcaptcha.com'],
  ['https://a.b.hcaptcha.com:8443/', true, 'a.b.hcaptcha.com:8443'],
  ['https://nothcaptcha.com/', false, 'nothcaptcha.com'],
  ['https://www.google.com/recaptcha/api2', true, 'www.google.com'],
  ['https://www.google.com/maps', false, 'www.google.com'],
  ['about:srcdoc', false, 'inline frame'],
  ['data:text/html,x', false, 'data'],
  ['', false, 'frame'],
])('%s', (url, isChallenge, host) => {
  expect([isBrowserChallengeFrame(url), browserFrameHost(url)]).toEqual([isChallenge, host])
})

const viewport = { width: 900, height: 600 }

// One visible pixel row is enough for 'in view': the last box starts at 599 in a viewport 600
// high.
test.each([
  [{ x: 0, y: -14, width: 10, height: 10 }, 'just above left'],
  [{ x: 400, y: -25, width: 10, height: 10 }, 'above -20px center'],
  [{ x: 890, y: 940, width: 10, height: 10 }, 'below +340px right'],
  [{ x: 950, y: 0, width: 10, height: 900 }, 'outside view right'],
  [{ x: 0, y: 599, width: 10, height: 10 }, 'in view left'],
])('a box at %o is %s', (box, position) => {
  expect(browserRegionPosition(box, viewport).position).toBe(position)
})

test('a control of a frame has its place in the page', () => {
  const element = { ref: 'fab:e1', tag: 'a', role: null, name: '', connected: true, x: 10, y: 20 }
  const inPage = (x: number, y: number, scaleX = 1, scaleY = 1) =>
    offsetBrowserElement(element, { x, y, scaleX, scaleY }, viewport)
  expect(inPage(100.4, 200.5)).toEqual({ ...element, x: 110, y: 221 })
  // The scale applies before the shift: 10 × 0.5 + 100 = 105 and 20 × 2 + 200 = 240.
  expect(inPage(100, 200, 0.5, 2)).toEqual({ ...element, x: 105, y: 240 })
  // 20 + 600 = 620, beyond the height of 600.
  expect(inPage(0, 600).offscreen).toBe(true)
})
