/*
 * Drives a PaneSelection through made-up frames and checks the text that it copies and the cells
 * that it shows. Frames are built from plain strings, with offsets that place their rows in the
 * scrollback. The table covers finished drags over one still screen, and the later tests pass
 * moving frames to `follow`.
 */
import { expect, test } from 'vitest'
import type { TerminalGrid, TerminalRow } from '../../../../domain/terminals/grid'
import type { TerminalFrame } from '../frames/terminal-frame'
import { PaneSelection } from './pane-selection'
import type { SelectionUnit } from './selection-unit'

const COLUMNS = 10

/** Rows of a terminal; "+" at the end stands for a wrapped one. */
function linesOf(texts: readonly string[]): TerminalRow[] {
  return texts.map(text => ({
    wrapped: text.endsWith('+'),
    runs: [{ column: 0, text: text.replace('+', ''), style: {} as never }],
  }))
}

/**
 * In the scrollback tests the number in the first row's text equals discarded plus hidden less
 * offset, which keeps each text in step with its absolute row.
 */
function frameOf(
  lines: TerminalRow[],
  offset = 0,
  hidden = 0,
  discarded = 0,
  screen = 'PRIMARY',
): TerminalFrame {
  const input = { wheelRouting: 'TERMINAL_WHEEL_ROUTING_HOST_SCROLL' }
  const grid = { columns: COLUMNS, rows: lines.length, lines, input, screen: `TERMINAL_SCREEN_${screen}` }
  return {
    terminalId: 'selected',
    sequence: 0n,
    grid: grid as unknown as TerminalGrid,
    offsetFromBottom: BigInt(offset),
    maximumOffsetFromBottom: BigInt(hidden),
    discardedRows: BigInt(discarded),
  }
}

type Cell = [row: number, column: number]
const cell = ([row, column]: Cell) => ({ row, column })

function select(frame: TerminalFrame, unit: SelectionUnit, from: Cell, to: Cell): PaneSelection {
  const selection = new PaneSelection(frame)
  selection.start(cell(from), unit)
  selection.extend(cell(to))
  selection.endDrag()
  return selection
}

const screen = linesOf([
  'see b.c:1,',
  'aaa bb cc +',
  'dddd 한글',
  '가나다라 x +',
  '마바',
  '  ',
  'a b c',
  'a\nb',
])

/**
 * The two cells are where the drag begins and ends. A drag backwards keeps its first unit whole:
 * from "bb" in row 1 to "see" in row 0, the copy still runs to column 5 of row 1. In row 2, column
 * 6 is the empty second cell of a wide character at column 5, and it counts as part of the word.
 */
const cases: [string, SelectionUnit, Cell, Cell, string][] = [
  ['cells', 'cell', [0, 1], [0, 4], 'ee b'],
  ['cells backwards', 'cell', [0, 4], [0, 1], 'ee b'],
  ['a single cell is none', 'cell', [0, 1], [0, 1], ''],
  ['a word with its punctuation', 'word', [0, 5], [0, 5], 'b.c:1,'],
  ['from word to word', 'word', [1, 5], [0, 1], 'see b.c:1,\naaa bb'],
  ['a word of one letter', 'word', [6, 2], [6, 2], 'b'],
  ['nothing between words', 'word', [0, 3], [0, 3], ''],
  ['a wrapped line with its blanks', 'line', [2, 0], [2, 0], 'aaa bb cc dddd 한글'],
  ['the second cell of a wide character', 'word', [2, 6], [2, 6], '한글'],
  ['no blank where a wide character had no room', 'line', [3, 0], [3, 0], '가나다라 x마바'],
  ['a hidden line end as a blank', 'line', [7, 0], [7, 0], 'a b'],
  ['rows end without blanks', 'cell', [4, 0], [5, 9], '마바\n'],
]

test.each(cases)('selected: %s', (_, unit, from, to, text) => {
  expect(select(frameOf(screen), unit, from, to).text).toBe(text)
})

const rows = (first: number, count: number) =>
  linesOf(Array.from({ length: count }, (_, index) => `row ${first + index}`))

test('a drag copies the rows that the view passes, while output pushes others out', () => {
  const selection = new PaneSelection(frameOf(rows(100, 5), 0, 50, 50))
  selection.start(cell([2, 0]), 'line')
  // The offset grows by two, one for the scroll and one for the output that discards a row, so the
  // first row in view falls by one.
  for (let passed = 1; passed <= 20; passed++) {
    selection.follow(frameOf(rows(100 - passed, 5), 2 * passed, 50, 50 + passed), cell([0, 0]))
  }
  selection.endDrag()
  // The drag began in row 102 and the last frame starts at row 80, which makes 23 rows although a
  // frame holds five.
  expect(selection.text).toBe(Array.from({ length: 23 }, (_, index) => `row ${80 + index}`).join('\n'))
})

test('a selection stays on its text when a full scrollback moves on', () => {
  const selection = select(frameOf(rows(10, 5), 0, 10, 0), 'line', [2, 0], [3, 0])
  selection.follow(frameOf(rows(12, 5), 0, 10, 2), undefined)
  expect(selection.visible).toEqual({ anchor: { row: 0, column: 0 }, focus: { row: 1, column: 9 } })
  // Row 12 is now above the view, so the visible part starts at the first cell of row 13.
  selection.follow(frameOf(rows(13, 5), 0, 10, 3), undefined)
  expect(selection.visible).toEqual({ anchor: { row: 0, column: 0 }, focus: { row: 0, column: 9 } })
  selection.follow(frameOf(rows(20, 5), 0, 10, 10), undefined)
  expect(selection.visible).toBeUndefined()
})

// No row is hidden or discarded here, so absolute rows cannot show the movement and the text "13"
// is searched for instead.
test('in a full-screen program a selection follows its text', () => {
  const at = (first: number) => frameOf(rows(first, 5), 0, 0, 0, 'ALTERNATE')
  const selection = select(at(10), 'word', [3, 4], [3, 4])
  selection.follow(at(12), undefined)
  expect(selection.visible).toEqual({ anchor: { row: 1, column: 4 }, focus: { row: 1, column: 5 } })
  selection.follow(at(50), undefined)
  expect(selection.visible).toBeUndefined()
  // Losing the text hides the selection but keeps where it was last seen, so it can be found
  // again.
  selection.follow(at(11), undefined)
  expect(selection.visible?.anchor.row).toBe(2)
})
