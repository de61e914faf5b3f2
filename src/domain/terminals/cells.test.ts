/*
 * Checks how text is laid out in terminal cells: the width of a grapheme, the shortcut past the
 * segmenter, the cells of a row and the lookup by column.
 */
import { expect, test } from 'vitest'
import { DEFAULT_CELL_STYLE, glyphAtColumn, rowCells, standsAlone, textColumns } from './cells'
import type { TerminalGrid, TerminalRun } from './grid'

/**
 * A flag is wide through its second half, and "कि" through its vowel sign. The variation selector
 * in "❤️" is a mark that needs no room, so that stays at 1.
 */
const widths: [string, number][] = [
  ['a', 1],
  ['e\u0301', 1],
  ['한', 2],
  ['中', 2],
  ['😀', 2],
  ['👍🏽', 2],
  ['✅', 2],
  ['🇩🇪', 2],
  ['👨‍👩‍👧', 2],
  ['❤️', 1],
  ['❤', 1],
  ['🌡', 1],
  ['⏺', 1],
  ['कि', 2],
  ['\u0301', 1],
  ['\u303f', 1],
  ['\u3041', 2],
  ['ab한c', 5],
]

test.each(widths)('"%s" takes %i columns', (text, columns) => {
  expect(textColumns(text)).toBe(columns)
})

test('characters that stand alone are what the segmenter finds', () => {
  const segmenter = new Intl.Segmenter(undefined, { granularity: 'grapheme' })
  // These codes lie below the surrogates, so each character is one UTF-16 unit.
  const alone = Array.from({ length: 0xd7ff }, (_, code) => code).filter(standsAlone)
  const joined: string[] = []
  // The segmenter takes a time that grows with the square of the text.
  for (let start = 0; start < alone.length; start += 100) {
    // Each character stands beside itself and beside "a". A segment longer than one unit means
    // that two were joined.
    const beside = alone.slice(start, start + 100).map(code => String.fromCharCode(code, code, 0x61))
    for (const { segment } of segmenter.segment(beside.join(''))) if (segment.length > 1) joined.push(segment)
  }
  expect(joined).toEqual([])
})

const run = (column: number, text: string, flags = 0): TerminalRun => ({
  column,
  text,
  style: { ...DEFAULT_CELL_STYLE, flags },
})
const grid = (columns: number, ...runs: TerminalRun[]) =>
  ({ columns, rows: 1, lines: [{ wrapped: false, runs }] }) as unknown as TerminalGrid

/**
 * Later runs overwrite earlier ones, so "c" replaces the "b" of "ab". "x" vanishes because the
 * walk steps over both columns of "한".
 */
const rows: [string, TerminalGrid, string[]][] = [
  [
    'gaps and a run beyond the width',
    grid(5, run(1, 'a'), run(3, 'b'), run(5, 'c')),
    [' ', 'a', ' ', 'b', ' '],
  ],
  ['a row without runs', grid(2), [' ', ' ']],
  ['two runs at one column', grid(2, run(0, 'ab'), run(1, 'c')), ['a', 'c']],
  ['a run beneath a wide character', grid(3, run(0, '한'), run(1, 'x'), run(2, 'y')), ['한', 'y']],
  ['a wide character in the last column', grid(2, run(1, '한')), [' ', '한']],
]

test.each(rows)('the cells of %s', (_, value, texts) => {
  expect(rowCells(value, 0).map(cell => cell.text)).toEqual(texts)
})

test('a column inside a wide character finds it', () => {
  const row = { wrapped: false, runs: [run(2, 'a한', 64)] }
  // The run starts at 2, so "한" covers columns 3 and 4, and column 5 is past its end.
  expect(glyphAtColumn(row, 4)).toEqual({ text: '한', column: 3, flags: 64 })
  expect(glyphAtColumn(row, 5)).toBeUndefined()
})
