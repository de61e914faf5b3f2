/*
 * Checks reading a table from text, searching its cells and marking what was found. The reader
 * works in slices, so the large inputs are there to make cuts fall inside quotes and rows.
 */
import { expect, test } from 'vitest'
import {
  dataSearchPattern,
  MAX_DATA_SEARCH_MATCHES,
  splitSearchHighlights,
} from '../../../../domain/previews/data-search'
import { SearchSlicer } from '../../../kit/find/search-slicer'
import { readCsv } from './read-csv'
import { searchTableRows } from './search-table-rows'

/**
 * This signal is never aborted, so no read or search here is cancelled.
 */
const { signal } = new AbortController()
const read = (text: string) => readCsv(text, new SearchSlicer(signal))

test.each([
  ['a,b\n1,"x\ny"\n \n2', [['a', 'b'], ['1', 'x\ny'], ['2']]],
  ['name\nAnn\nBob\n', [['name'], ['Ann'], ['Bob']]],
  [
    'a;b\r\n1;2,5\r\n',
    [
      ['a', 'b'],
      ['1', '2,5'],
    ],
  ],
  ['', []],
])('%j is a table', async (text, rows) => {
  expect(await read(text)).toEqual(rows)
})

test('a large table is read whole, and a broken one says so', async () => {
  // Each row has a line break inside quotes, and the text is far longer than one slice.
  const lines = Array.from({ length: 40_000 }, (_, row) => `${row},"line\n${row}"`)
  const rows = await read(`id,text\n${lines.join('\n')}`)
  expect([rows.length, rows.at(-1)]).toEqual([40_001, ['39999', 'line\n39999']])
  await expect(read('a,b\n1,"x')).rejects.toThrow('Quoted field unterminated')
})

test('a long row is read whole, wherever it is cut, and an endless one is refused', async () => {
  // This field takes about 200,000 characters. The reader doubles its slice from 65,536 to 131,072
  // and then 262,144 before the row fits. The rows after it have blanks behind the closing quote,
  // which must not become part of the cell.
  const text = `${'""'.repeat(100_000)}end`
  const spaced = Array.from({ length: 40_000 }, (_, row) => `"${row}"  ,1`)
  const rows = await read(`"id" ,text\n1,"${text}"\n${spaced.join('\n')}`)
  expect(rows[1]![1]).toBe(text.replaceAll('""', '"'))
  expect([rows.length, rows.at(-1)]).toEqual([40_002, ['39999', '1']])
  // Doubling ends above 4,194,304 characters, far short of this row.
  await expect(read(`id,text\n1,"${'"'.repeat(15_000_000)}"`)).rejects.toThrow('too long')
})

test('a search gives at most ten thousand cells, and says whether there are more', async () => {
  const search = async (cells: number, query = 'A') => {
    // One cell in each data row matches. The heading would match too, but the search starts at row
    // 1.
    const rows = [['a'], ...Array.from({ length: cells }, () => ['b', 'a'])]
    const options = { signal, found: [], onProgress() {} }
    const { matches, truncated } = await searchTableRows(rows, 1, dataSearchPattern(query)!, options)
    return [matches.length, truncated, matches[0]]
  }
  const first = { row: 0, column: 1 }
  expect(await search(MAX_DATA_SEARCH_MATCHES)).toEqual([MAX_DATA_SEARCH_MATCHES, false, first])
  expect(await search(MAX_DATA_SEARCH_MATCHES + 1)).toEqual([MAX_DATA_SEARCH_MATCHES, true, first])
  // The blank in front of the query counts, so 'a' alone does not match.
  expect(await search(1, ' a')).toEqual([0, false, undefined])
})

test.each([
  ['a.b aXb A.B!', 'a.b', '[a.b] aXb [A.B]!'],
  ['ÄRGER', 'ä', '[Ä]RGER'],
  ['abc', '  ', 'abc'],
])('in "%s", "%s" is marked', (text, query, expected) => {
  // The dot in a query stands for itself, and a query of blanks marks nothing.
  const segments = splitSearchHighlights(text, dataSearchPattern(query))
  expect(segments.map(({ text, match }) => (match ? `[${text}]` : text)).join('')).toBe(expected)
})
