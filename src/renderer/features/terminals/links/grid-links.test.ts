/*
 * Builds small grids from strings and compares the links found in them with a short notation: the
 * preferred value, then its places as row:column, counted from zero, with the end column
 * exclusive. The second table hands selected texts to linkOfSelection directly, without a grid,
 * and checks the values in their order.
 */
import { expect, test } from 'vitest'
import { DEFAULT_CELL_STYLE, textColumns } from '../../../../domain/terminals/cells'
import type { TerminalGrid } from '../../../../domain/terminals/grid'
import { findGridLinks } from './grid-links'
import { linkOfSelection } from './selection-link'

interface Run {
  text: string
  color?: number
  hyperlink?: string
}

const blue = (text: string): Run => ({ text, color: 0x0000ff })

/** Rows of 20 columns. One that ends in "+" goes on in the next. */
function gridOf(rows: readonly (Run | string)[][]): TerminalGrid {
  const lines = rows.map(runs => {
    let end = 0
    const placed = runs.map(run => {
      const { text, color, hyperlink } = typeof run === 'string' ? { text: run } : run
      const column = end
      // Columns count a wide letter twice, so "한글 " takes 2 + 2 + 1 and the path after it starts
      // in column 5.
      end += textColumns(text)
      const style = { ...DEFAULT_CELL_STYLE, foreground: color, foregroundDefault: color === undefined }
      return { column, text: text.replace(/\+$/, ''), hyperlink, style }
    })
    const last = runs.at(-1)
    return { wrapped: typeof last === 'string' && last.endsWith('+'), runs: placed }
  })
  // The cast hides that a grid has more fields than these three; code under test that reads
  // another one gets undefined here.
  return { columns: 20, rows: rows.length, lines } as unknown as TerminalGrid
}

/**
 * The two broken paths fill their row exactly, 2 + 18 columns. Only the blue one is joined with
 * the row below, where "ame.txt" remains a link of its own.
 */
const cases: [what: string, rows: (Run | string)[][], links: string[]][] = [
  ['text between wide letters', [['한글 src/a.ts 한글']], ['src/a.ts from 0:5 to 0:13']],
  [
    'a line over two rows',
    [['error in /tmp/long-n+'], ['ame.txt here']],
    ['/tmp/long-name.txt from 0:9 to 1:7'],
  ],
  [
    'a wide letter that had no room',
    [['see it in /tmp/abcd +'], ['한.txt']],
    ['/tmp/abcd한.txt from 0:10 to 1:6'],
  ],
  [
    'what the program has linked',
    [['see ', { text: 'src/a.ts', hyperlink: 'https://a.com/x' }, ' b.ts']],
    ['https://a.com/x from 0:4 to 0:12', 'b.ts from 0:13 to 0:17'],
  ],
  ['a link to something else', [[{ text: 'https://a.com', hyperlink: 'mailto:mia@a.com' }]], []],
  [
    'a path that the program has broken',
    [[blue('  /tmp/long-folder/n')], [blue('  ame.txt')]],
    ['/tmp/long-folder/name.txt from 0:2 to 1:9', 'ame.txt from 1:2 to 1:9'],
  ],
  [
    'plain text below a path',
    [['  /tmp/long-folder/n'], ['  ame.txt']],
    ['/tmp/long-folder/n from 0:2 to 0:20', 'ame.txt from 1:2 to 1:9'],
  ],
]

test.each(cases)('%s', (_what, rows, links) => {
  const found = findGridLinks(gridOf(rows)).map(({ candidates, preferred }) => {
    const { value, range } = candidates[preferred]!
    return `${value} from ${range.row}:${range.startColumn} to ${range.endRow}:${range.endColumn}`
  })
  expect(found).toEqual(links)
})

test.each([
  ['/tmp/long-\n   name.txt', ['/tmp/long-name.txt']],
  [' "/tmp/my notes.txt" ', ['/tmp/my notes.txt']],
  ['just words', undefined],
])('the selected text "%s" opens %j', (text, values) => {
  // The focus lies before the anchor, as after dragging upwards, so the range has to be put in
  // order. Column 3 becomes the exclusive end 4.
  const selection = { anchor: { row: 1, column: 3 }, focus: { row: 0, column: 8 } }
  const link = linkOfSelection(selection, text)
  expect(link?.candidates.map(({ value }) => value)).toEqual(values)
  if (link)
    expect(link.candidates[0]!.range).toMatchObject({ row: 0, startColumn: 8, endRow: 1, endColumn: 4 })
})
