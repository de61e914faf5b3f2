/*
 * Checks how composed text is laid into the cursor's line, on small grids written as strings. The
 * cases compare the rows' text and the caret after the layout; the last test follows single cells
 * through the maps between the grid and what is shown.
 */
import { expect, test } from 'vitest'
import { DEFAULT_CELL_STYLE, rowCells, textColumns } from '../../../../domain/terminals/cells'
import type { TerminalGrid } from '../../../../domain/terminals/grid'
import { layoutTerminalComposition } from './composition-layout'

/** Rows of six columns. The cursor stands behind "|", in a pending wrap if that is the end; "+" ends a wrapped row. */
function gridOf(texts: readonly string[]): TerminalGrid {
  // One of the texts has to contain "|": otherwise the row is -1 and the next line throws.
  const row = texts.findIndex(text => text.includes('|'))
  // Counted in columns, not in letters, since a wide character takes two. A count of 6 means a
  // full row: the cursor then stays in column 5 with a pending wrap.
  const column = textColumns(texts[row]!.split('|')[0]!)
  return {
    columns: 6,
    rows: texts.length,
    lines: texts.map(text => ({
      wrapped: text.endsWith('+'),
      runs: [{ column: 0, text: text.replace(/[|+]/g, ''), style: DEFAULT_CELL_STYLE }],
    })),
    cursor: { row, column: Math.min(column, 5), pendingWrap: column === 6 },
  } as unknown as TerminalGrid
}

interface Composed {
  text: string
  selectionEnd?: number
  eraseBefore?: number
}

/**
 * In the case of the long text, "$ " leaves four columns for "abcd", and "efgh" flows into a
 * second row. The line has just one, so the layout moves up by a row to keep the caret in view,
 * and "efgh" is what remains.
 */
const cases: [string, string[], Composed, string[], [row: number, column: number]][] = [
  ['text goes between what is there', ['$ a|b', 'next'], { text: '한' }, ['$ a한b', 'next'], [0, 5]],
  ['blanks at the end give way', ['$ |', 'next'], { text: 'abc' }, ['$ abc', 'next'], [0, 5]],
  ['the rest goes into the wrapped row', ['ab|cdef+', 'gh'], { text: 'XY' }, ['abXYcd', 'efgh'], [0, 4]],
  ['what has no room is not shown', ['ab|cdef', 'next'], { text: 'XY' }, ['abXYcd', 'next'], [0, 4]],
  ['a long text shows its end', ['$ |', 'next'], { text: 'abcdefgh' }, ['efgh', 'next'], [0, 4]],
  ['behind a full row it starts on the left', ['abcdef|', 'next'], { text: '한' }, ['한', 'next'], [0, 2]],
  [
    'the caret stands before what is not selected',
    ['|', ''],
    { text: 'ab', selectionEnd: 0 },
    ['ab', ''],
    [0, 0],
  ],
  ['a wide character is erased whole', ['a한|b'], { text: '', eraseBefore: 2 }, ['ab'], [0, 1]],
]

test.each(cases)('%s', (_, texts, composed, shown, [row, column]) => {
  const grid = gridOf(texts)
  // The case is spread last, so that its own selection end wins. Without one, the caret stands
  // behind the whole text.
  const layout = layoutTerminalComposition(grid, {
    selectionStart: 0,
    selectionEnd: composed.text.length,
    formats: [],
    ...composed,
  })!
  const rows = layout.lines.map((_, index) => rowCells({ ...grid, lines: layout.lines }, index))
  expect(
    rows.map(cells =>
      cells
        .map(({ text }) => text)
        .join('')
        .trimEnd(),
    ),
  ).toEqual(shown)
  expect(layout.caret).toEqual({ row, column })
})

test('cells are found in both directions', () => {
  const { sourceToDisplay, displayToSource } = layoutTerminalComposition(gridOf(['a|b']), {
    text: '한',
    selectionStart: 0,
    selectionEnd: 1,
    formats: [],
  })!
  // The wide character takes cells 1 and 2, which pushes b from 1 to 3 and the blank behind it
  // from 2 to 4.
  expect([0, 1, 2].map(index => sourceToDisplay.get(index))).toEqual([0, 3, 4])
  // Both cells of the composed character lead back to 1, the place of insertion, as does b itself.
  expect([0, 1, 2, 3].map(index => displayToSource.get(index))).toEqual([0, 1, 1, 1])
})
