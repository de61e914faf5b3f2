/*
 * Checks at which columns text is found in a frame's rows, and which match stands for an earlier
 * one once the rows have changed. Frames are built from plain strings, in a grid 20 columns wide.
 */
import { expect, test } from 'vitest'
import { DEFAULT_CELL_STYLE } from '../../../../domain/terminals/cells'
import type { TerminalFrame } from '../frames/terminal-frame'
import { findMatches, nearestMatch } from './terminal-matches'

const frameOf = (...rows: string[]) =>
  ({
    grid: {
      columns: 20,
      rows: rows.length,
      lines: rows.map(text => ({ runs: [{ column: 0, text, style: DEFAULT_CELL_STYLE }] })),
    },
    offsetFromBottom: 0n,
    maximumOffsetFromBottom: 0n,
    discardedRows: 0n,
  }) as unknown as TerminalFrame

// `İ` fills one cell but has two units in lower case, so `word` starts at unit 5 and yet at column
// 3. Blank cells behind the text match as spaces, up to column 20.
test.each([
  ['Error: an ERROR', 'eRRor', [0, 5, 10, 15]],
  ['aaaaa', 'aa', [0, 2, 2, 4]],
  ['a  b', '  ', [1, 3, 4, 6, 6, 8, 8, 10, 10, 12, 12, 14, 14, 16, 16, 18, 18, 20]],
  ['한글 word', 'word', [5, 9]],
  ['한글 word', '글', [2, 4]],
  ['İİ word', 'WORD', [3, 7]],
  ['İİ word', 'İ', [0, 1, 1, 2]],
  ['a', '', []],
])('in "%s" "%s" stands at columns %j', (text, query, columns) => {
  const found = findMatches(frameOf(text), query)
  expect(found.flatMap(({ startColumn, endColumn }) => [startColumn, endColumn])).toEqual(columns)
})

test('a match is found again where its row has gone, else where one is nearest', () => {
  // `earlier` is `other word` in row 1. The same row text wins even from row 0; without it
  // distance decides, 1011 for `last word` against 1066 for `word`.
  const [, earlier] = findMatches(frameOf('one word', 'other word', 'word'), 'word')
  const nearest = (...rows: string[]) => nearestMatch(findMatches(frameOf(...rows), 'word'), earlier)?.rowText
  expect(nearest('other word', 'new word', 'word')?.trimEnd()).toBe('other word')
  expect(nearest('word', '', 'last word')?.trimEnd()).toBe('last word')
  expect(nearest('gone')).toBeUndefined()
})
