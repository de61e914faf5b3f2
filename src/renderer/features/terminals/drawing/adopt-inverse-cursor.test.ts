/*
 * Checks when a single inverse character takes over the place of a hidden cursor. Each case writes
 * its rows as strings and runs them twice, with the cursor hidden and then visible.
 */
import { expect, test } from 'vitest'
import type { TerminalGrid } from '../../../../domain/terminals/grid'
import { adoptInverseCursor } from './adopt-inverse-cursor'

/** The hidden cursor stands at the start of the last row; letters in brackets are in inverse video. */
function gridOf(texts: string[], visible = false): TerminalGrid {
  // A run's column is its match's index, brackets included, so it is exact up to the first
  // bracketed run: in "> ab[c]" the bracket stands at 4, where c belongs.
  return {
    columns: 10,
    rows: texts.length,
    lines: texts.map(text => ({
      wrapped: false,
      runs: Array.from(text.matchAll(/\[([^\]]+)\]|[^[]+/g), match => ({
        column: match.index,
        text: match[1] ?? match[0],
        style: { flags: match[1] ? 64 : 0 },
      })),
    })),
    cursor: { row: texts.length - 1, column: 0, visible, pendingWrap: true },
  } as unknown as TerminalGrid
}

test.each([
  ['one inverse character takes the cursor', ['> ab[c]', '  '], { row: 0, column: 4, pendingWrap: false }],
  ['two may be anything', ['> [a]b[c]', ''], { row: 1, column: 0 }],
  ['so may an inverse word', ['> [ab]', ''], { row: 1, column: 0 }],
  ['a cursor beside text stays', ['> [a]', 'x'], { row: 1, column: 0 }],
])('%s', (_, texts, cursor) => {
  expect(adoptInverseCursor(gridOf(texts)).cursor).toMatchObject(cursor)
  // A visible cursor stays put, whatever is inverse.
  expect(adoptInverseCursor(gridOf(texts, true)).cursor).toMatchObject({ row: 1, column: 0 })
})
