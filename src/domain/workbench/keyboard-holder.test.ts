import * as fc from 'fast-check'
import { expect, test } from 'vitest'
import { BESIDE, type KeyboardHappening, type KeyboardHolder, nextKeyboardHolder } from './keyboard-holder'

/** Reads a series such as `go a, front b, open, front c, close`. */
function after(series: string): string {
  return nameOf(series.split(', ').map(happening).reduce(nextKeyboardHolder, BESIDE))
}

function happening(text: string): KeyboardHappening {
  const [word, name] = text.split(' ')
  const leafId = name === 'nothing' || name === undefined ? null : name
  switch (word) {
    case 'go':
      return { type: 'user went', to: leafId === 'beside' ? BESIDE : { kind: 'leaf', leafId: leafId! } }
    case 'front':
      return { type: 'front changed', leafId }
    case 'lost':
      return { type: 'place lost', frontLeafId: leafId }
    case 'taken':
      return { type: 'closed elsewhere', leafId: leafId! }
    case 'open':
      return { type: 'layer opened' }
    default:
      return { type: 'layer closed' }
  }
}

function nameOf(holder: KeyboardHolder): string {
  return holder.kind === 'leaf' ? holder.leafId : holder.kind
}

test.each([
  ['a press in a view', 'go a', 'a'],
  ['a view that has closed gives way to the next', 'go a, front b', 'b'],
  ['a diff covers the canvas, and goes', 'go a, front nothing, lost nothing, front a, lost a', 'a'],
  ['a click in the tree previews a file', 'go a, go beside, front b', 'beside'],
  ['another window closes a document under its reader', 'go b, taken b, front a', 'nobody'],
  ['whose reader then turns to a terminal', 'go b, taken b, front a, go a', 'a'],
  ['another window closes a document beside', 'go a, taken b', 'a'],
  ['a search field beside the views goes', 'go beside, lost a', 'a'],
  ['a pressed button has no use for keys', 'go a, lost a', 'a'],
  ['a menu holds what is typed', 'go a, open, lost b', 'layer'],
  ['a menu opened by pointer from a document', 'go a, open, close', 'a'],
  ['a menu opened from the tree', 'go beside, open, close', 'beside'],
  ['a menu in a menu', 'go a, open, open, close', 'layer'],
  ['a file that opens behind a question', 'go a, open, front b, close', 'b'],
  ['a choice in a picker', 'go beside, open, go b, close', 'b'],
])('%s', (_, series, expected) => {
  expect(after(series)).toBe(expected)
})

test('after any series, the place has the keyboard that the user went to last', () => {
  const places = ['a', 'b', 'c', 'beside']
  const steps = places.map(place => `go ${place}`).concat('open', 'close')
  fc.assert(
    fc.property(fc.array(fc.constantFrom(...steps), { minLength: 1 }), series => {
      let depth = 0
      let last = 'beside'
      for (const step of series) {
        if (step === 'open') depth++
        else if (step === 'close') depth = Math.max(0, depth - 1)
        else last = step.slice(3)
      }
      expect(after(series.join(', '))).toBe(depth > 0 ? 'layer' : last)
    }),
  )
})
