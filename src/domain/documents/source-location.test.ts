/*
 * Checks how the place behind a printed path is read, with columns from 1 in the print and from 0
 * in the result.
 */
import { expect, test } from 'vitest'
import { sourceLocationBehind } from './source-location'

// In ":12:3rd:4" the 3 is no column, since a letter follows it, so the column falls back to the
// line's start.
test.each([
  ['src/x.ts:12:5', 'src/x.ts', { line: 12, column: 4 }],
  ['src/x.ts(12,5)', 'src/x.ts', { line: 12, column: 4 }],
  ['src/x.ts:12:3rd:4', 'src/x.ts', { line: 12, column: 0 }],
  ['src/x.ts:12-20', 'src/x.ts', { line: 12, column: 0 }],
  ['@x.ts#L12', './x.ts', { line: 12, column: 0 }],
  ['a/src/x.ts', 'src/x.ts', undefined],
  ['notes', 'notes:12', undefined],
])('the place in "%s"', (printed, path, location) => {
  expect(sourceLocationBehind(path, printed)).toEqual(location)
})
