/*
 * Pins the exact lines that the formatter writes for controls, regions, observations and change
 * reports. Three builders fill in a complete control, region or page, and a case names just the
 * fields it is about, so an expected line shows what those fields add to the defaults. A diff goes
 * through `browserChanges` and then `formatBrowserChanges`, and the last test checks what the
 * kinds of seen change add.
 */
import { expect, test } from 'vitest'
import {
  browserChanges,
  formatBrowserChanges,
  formatBrowserElement,
  formatBrowserObservation,
  formatBrowserRegion,
  formatBrowserTarget,
} from './browser-observation-format'
import type {
  BrowserElementDescriptor,
  BrowserPageObservation,
  BrowserRegionSummary,
} from './page-observation'

const element = (fields: Partial<BrowserElementDescriptor> = {}): BrowserElementDescriptor => ({
  ref: 'k3x:e2',
  tag: 'button',
  role: null,
  name: '',
  connected: true,
  x: 10,
  y: 10,
  ...fields,
})
const region = (fields: Partial<BrowserRegionSummary> = {}): BrowserRegionSummary => ({
  ref: 'k3x:r1',
  box: { x: 0, y: 0, width: 1, height: 1 },
  tag: 'form',
  name: '',
  split: false,
  position: 'in view left',
  inView: true,
  controls: 0,
  fields: 0,
  files: 0,
  disabled: 0,
  cues: [],
  ...fields,
})
/**
 * Defaults to an `inspect` without matches; a case that sets `action` takes another path through
 * the formatter.
 */
const page = (fields: Partial<BrowserPageObservation> = {}): BrowserPageObservation => ({
  action: 'inspect',
  url: 'http://a/',
  title: '',
  viewport: { width: 800, height: 600, scrollX: 0, scrollY: 0, pageHeight: 900 },
  regions: [],
  attention: [],
  dialogs: [],
  dialogElements: {},
  truncated: false,
  frames: 0,
  elements: [],
  ...fields,
})

// The full line comes first, then the short target. The two can name different kinds: the file
// input reads `input[file]` in its line, whatever its role, while its target takes the role `x`.
test.each([
  [{}, 'k3x:e2 button @10,10', 'k3x:e2 button'],
  [{ role: 'button', clickable: true }, 'k3x:e2 button[clickable] @10,10', 'k3x:e2 button'],
  [
    { tag: 'input', type: 'file', role: 'x', accept: '.pdf', multiple: true, hidden: true },
    'k3x:e2 input[file] hidden accept=".pdf" multiple @10,10',
    'k3x:e2 x',
  ],
  [
    { tag: 'input', type: 'checkbox', checked: 'false', name: 'A "b"', region: 'k3x:r2' },
    'k3x:e2 input[checkbox] "A \\"b\\"" checked=false @10,10 (k3x:r2)',
    'k3x:e2 checkbox "A \\"b\\""',
  ],
  [
    { tag: 'div', editable: true, offscreen: true, value: '5' },
    'k3x:e2 div[editable] value="5" offscreen @10,10',
    'k3x:e2 div',
  ],
] as const)('a control reads as one line: %o', (fields, line, target) => {
  expect([formatBrowserElement(element(fields)), formatBrowserTarget(element(fields))]).toEqual([
    line,
    target,
  ])
})

test('a region tells its counts and what it is for', () => {
  // A name equal to the tag is not repeated, and zero counts other than that of the controls are
  // left out.
  expect(formatBrowserRegion(region({ name: 'form' }))).toBe('k3x:r1 form in view left · 0 controls')
  expect(
    formatBrowserRegion(
      region({ name: 'Pay', controls: 1, fields: 1, files: 2, disabled: 1, cues: ['Card', 'Send'] }),
    ),
  ).toBe('k3x:r1 form "Pay" in view left · 1 control, 1 field, 2 file inputs, 1 disabled · "Card", "Send"')
})

test('long lists are cut, with what one can see first', () => {
  // Just the last of 31 regions is in view, one more than the limit of 30, so it has to move to
  // the front to be listed at all.
  const regions = Array.from({ length: 31 }, (_, index) =>
    region({ ref: `k3x:r${index + 1}`, inView: index === 30 }),
  )
  const lines = formatBrowserObservation(page({ action: 'overview', regions })).split('\n')
  expect(lines.slice(0, 4)).toEqual([
    'page: ""  "http://a/"',
    'viewport 800x600 · scroll 0/900 · focus: none',
    'regions:',
    '  k3x:r31 form in view left · 0 controls',
  ])
  expect([lines.length, lines.at(-1)]).toEqual([34, '(1 more regions; use inspect query)'])
})

// An empty text is still an answer, so it is printed and keeps 'no matches' away; a description or
// html does not. For the scale, 1 / 0.64 = 1.5625, rounded to 1.563.
test.each([
  [{}, 'no matches'],
  [{ text: '' }, 'text: ""'],
  [{ elements: [element()], remaining: 3 }, 'k3x:e2 button @10,10\n(3 more; narrow with query)'],
  [{ description: 'Why', html: '<b>' }, 'no matches\ndescription: "Why"\nhtml: "<b>"'],
  [
    {
      action: 'look',
      rect: { x: 0, y: 8, width: 90, height: 20 },
      scale: 0.64,
      name: 'Pay',
      target: 'k3x:r1',
    },
    'look k3x:r1 "Pay" 90x20 css px from @0,8 · 1 image px = 1.563 css px',
  ],
  [{ truncated: true, text: 'a' }, 'text: "a"\n(collection stopped at 2000 elements; narrow with query)'],
])('details: %o', (fields, text) => {
  expect(formatBrowserObservation(page(fields))).toBe(text)
})

test('a change report tells what is new, gone and different', () => {
  const dialog = 'dialog "Sure?" k3x:r9 (expanded below)'
  // The progress line differs in its percentage from the later one, so it counts as one gone and
  // one new.
  const before = page({ attention: ['progress k3x:e1 "Load" 10%', dialog], focus: element() })
  // The dialog is among its own elements and must not be counted, which leaves 1 control; the name
  // of 61 characters is cut to 59 and an ellipsis.
  const after = page({
    title: 'New',
    attention: ['progress k3x:e1 "Load" 20%', 'dialog k3x:r8 (expanded below)'],
    dialogs: ['k3x:r8'],
    dialogElements: { 'k3x:r8': [element({ tag: 'dialog' }), element({ name: 'n'.repeat(61) })] },
  })
  const added = Array.from({ length: 6 }, (_, index) => element({ ref: `k3x:e${index}` }))
  const changed = [{ element: element(), changes: ['disabled', 'checked=true'] }]
  // The nine letters also begin the dialog's shortened name, but the search includes the closing
  // quote, so the text is still told as new.
  const texts = ['Saved', 'n'.repeat(9)]
  // `goneTexts` leaves no line in the result, as new texts take its place.
  const diff = {
    before,
    after,
    region: 'k3x:r1',
    added,
    removed: 1,
    changed,
    texts,
    goneTexts: ['Old'],
    meanwhile: [],
    reordered: true,
    altered: true,
  }
  const changes = browserChanges(diff, 'http://a/', 'http://b/', ['a file came'])
  expect(formatBrowserChanges('clicked', changes)).toBe(
    [
      'clicked',
      'changes:',
      '  a file came',
      '  the field holds another text than the given one; look shows it',
      '  url → "http://b/"',
      '  title → "New"',
      '  ! progress k3x:e1 "Load" 20%',
      `  + dialog k3x:r8 (1 control: "${'n'.repeat(59)}…")`,
      '  - progress k3x:e1 "Load" 10%',
      '  - dialog "Sure?"',
      '  ~ k3x:e2 button disabled checked=true',
      `  + 6 controls in k3x:r1: ${[0, 1, 2, 3, 4].map(n => `k3x:e${n} button @10,10`).join(' | ')} | …`,
      '  - 1 control removed from k3x:r1',
      '  focus → none',
      '  text: "Saved" | "nnnnnnnnn"',
      '  texts stand in another order',
    ].join('\n'),
  )
})

test('only a page that looks the same is said to be as before', () => {
  const focus = ['focus → none']
  expect(formatBrowserChanges('clicked', [], 'none')).toBe('clicked\nno visible change')
  expect(formatBrowserChanges('clicked', focus, 'none')).toBe('clicked\nchanges:\n  focus → none')
  // An empty first line and no changes leave the bare sentence, so the test does not repeat its
  // wording.
  for (const seen of ['some', 'restless', 'unseen'] as const) {
    const line = formatBrowserChanges('', [], seen).trim()
    expect(line).not.toBe('no visible change')
    expect(formatBrowserChanges('clicked', focus, seen)).toContain(`\n  ${line}`)
  }
})
