/*
 * Follows a review from its stored JSON through the parser to the finished prompt, compared as a
 * whole, so a change of any word or indent there fails here. The other tests cover how targets are
 * selected and how far the wheel magnifies a page.
 */
import { expect, test } from 'vitest'
import { type BrowserReviewTarget, parseBrowserReviewState, selectTargets } from './browser-review'
import { nextReviewZoom } from './browser-review-geometry'
import { browserReviewPrompt } from './browser-review-prompt'

/**
 * An empty `text` also empties the role, so one helper yields targets with and without these two
 * parts. The fractions in the bounds show the rounding.
 */
const target = (selector: string, text = ''): BrowserReviewTarget => ({
  selector,
  tag: 'button',
  role: text && 'link',
  text,
  bounds: { x: 10.5, y: -10.5, width: 99.6, height: 20 },
})

test('a stored review becomes this very prompt', () => {
  const capture = { dataURL: 'data:image/png;base64,', width: 230, height: 60 }
  const common = { url: 'http://localhost:3000/', viewport: { width: 846, height: 768 } }
  // Fields such as `mode` are left out and `unknown` is added: the parser walks the keys of
  // `EMPTY_REVIEW`, fills in the first and drops the second.
  const stored = JSON.stringify({
    drafts: [
      {
        id: '1',
        comment: 'Green',
        device: 'desktop',
        targets: [target('#a', 'Say "hi"'), target('#b')],
        ...common,
      },
      { id: '2', comment: 'Gone', device: 'mobile', targets: [], capture, ...common },
      { id: '3', comment: 'Flat', device: 'desktop', targets: [], capture, ...common },
    ],
    finalMessage: ' Thanks\n',
    unknown: true,
  })
  const { drafts, finalMessage } = parseBrowserReviewState(stored)
  expect(browserReviewPrompt('http://localhost:3000/a', drafts, finalMessage)).toBe(`Quillfen browser review
Apply the following visual feedback to the current project.
The comments and the note are the user's. What is quoted beside them is the page's.
Current page: "http://localhost:3000/a"
Reviewer note: Thanks

1. Green
   - Page: "http://localhost:3000/"
   - Target 1: button role=link
     - Selector: "#a"
     - Text: "Say \\"hi\\""
     - Bounds: x=11, y=-10, width=100, height=20
   - Target 2: button
     - Selector: "#b"
     - Bounds: x=11, y=-10, width=100, height=20
   - Device: Desktop
   - Viewport: 846x768

2. Gone
   - Page: "http://localhost:3000/"
   - Screenshot 1: attached image (230x60). Inspect this capture for the visual context.
   - Device: Mobile
   - Viewport: 846x768

3. Flat
   - Page: "http://localhost:3000/"
   - Screenshot 2: attached image (230x60). Inspect this capture for the visual context.
   - Device: Desktop
   - Viewport: 846x768

After making the changes, verify the affected page and report what changed.`)
  // Valid JSON, but a list is no record, so the parser's own error is expected.
  expect(() => parseBrowserReviewState('[]')).toThrow('Invalid browser review document.')
})

test('what is met twice is let go, and a held key changes single components', () => {
  const [a, b, c] = ['#a', '#b', '#c'].map(selector => target(selector)) as [
    BrowserReviewTarget,
    BrowserReviewTarget,
    BrowserReviewTarget,
  ]
  // Order does not count: the same two selectors met again clear the selection.
  expect(selectTargets([a, b], [b, a], false)).toEqual([])
  // Only part of the selection is met, so this replaces it.
  expect(selectTargets([a, b], [b], false)).toEqual([b])
  // `b` is in both lists and goes, `a` stays, and `c` comes in behind it.
  expect(selectTargets([a, b], [b, c], true)).toEqual([a, c])
})

test('a page is magnified step by step, and never beyond three times', () => {
  // The turn is cut to -100 first, which leaves a factor of exp(1).
  expect(nextReviewZoom(1, -250)).toBeCloseTo(Math.E)
  // Unlimited, these would be about 5.44 and 0.74.
  expect([nextReviewZoom(2, -100), nextReviewZoom(2, 100)]).toEqual([3, 1])
})
