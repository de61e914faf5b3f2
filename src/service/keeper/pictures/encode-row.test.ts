/*
 * Checks encoded rows by feeding terminal output to an emulator and decoding what `encodeRow`
 * makes of its rows. Two tables fix the runs and the styles expected for given output, and single
 * tests cover links. The last two tests use random text: one cuts its bytes at random places, the
 * other compares the emulator's cells directly with those that `graphemeCells` finds in the text,
 * without encoding.
 */
import fc from 'fast-check'
import { expect, test } from 'vitest'
import { graphemeCells, graphemes } from '../../../domain/terminals/cells'
import type { TerminalRow, TerminalStyle } from '../../../domain/terminals/grid'
import {
  decodeWirePayload,
  loadWireType,
  resolveProtocolSchemaPath,
} from '../../../infrastructure/wire/wire-message'
import { Emulator, type EmulatorCell } from '../emulator/emulator'
import { encodeRow } from './encode-row'

const rowType = loadWireType(resolveProtocolSchemaPath(), 'TerminalRow')

function rowsAfter(...pieces: Uint8Array[]): TerminalRow[] {
  const emulator = new Emulator(20, 3, 1000, { answered() {}, rang() {}, titled() {} })
  for (const piece of pieces) emulator.parse(piece)
  // Scrollback comes first, so index 0 is the oldest row still kept.
  return Array.from(
    { length: emulator.scrollbackRows + emulator.rows },
    (_, row) => decodeWirePayload(rowType, encodeRow(emulator, row)) as unknown as TerminalRow,
  )
}

function firstRow(output: string): TerminalRow {
  return rowsAfter(Buffer.from(output))[0]!
}

/**
 * Each run is given as its start column and text. `\x1b[5G` counts columns from 1, so `b` lands at
 * index 4 and three blanks fill the gap. Plain blanks at the end are dropped, coloured ones are
 * kept. The reset between the hand and the skin tone changes no style, yet they are two cells that
 * would read as one grapheme, so they need two runs, at 0 and 2. Of 100 accents on one letter 31
 * remain.
 */
const texts: [string, [number, string][]][] = [
  ['one style   ', [[0, 'one style']]],
  ['a\x1b[5Gb', [[0, 'a   b']]],
  ['한글 中', [[0, '한글 中']]],
  ['a✅👍🏽🇩🇪👨‍👩‍👧❤️ 🛠️b🌡c', [[0, 'a✅👍🏽🇩🇪👨‍👩‍👧❤️ 🛠️b🌡c']]],
  [
    '👍🏽🇩🇪👨‍👩‍👧❤️⏺\x1b[1mx',
    [
      [0, '👍🏽🇩🇪👨‍👩‍👧❤️⏺'],
      [8, 'x'],
    ],
  ],
  ['a\u200bb\u200e', [[0, 'ab']]],
  [
    '👍\x1b[m🏽',
    [
      [0, '👍'],
      [2, '🏽'],
    ],
  ],
  ['🫠x', [[0, '🫠x']]],
  ['e\u0301a', [[0, 'e\u0301a']]],
  ['\x1b[44m  \x1b[m  ', [[0, '  ']]],
  [
    'a\x1b[1mb\x1b[mc',
    [
      [0, 'a'],
      [1, 'b'],
      [2, 'c'],
    ],
  ],
  [`a${'\u0301'.repeat(100)}`, [[0, `a${'\u0301'.repeat(31)}`]]],
  [`a${'\u0301'.repeat(100)}\re\u0301`, [[0, 'e\u0301']]],
  ['', []],
]

test.each(texts)('%j is sent in runs that clients place where they are', (output, runs) => {
  expect(firstRow(output).runs.map(({ column, text }) => [column, text])).toEqual(runs)
})

/**
 * Only the fields named here are compared. Palette colour 123 is 16 + 2·36 + 5·6 + 5, so its
 * levels are 2, 5 and 5, which gives 0x87ffff. Colour 250 is a grey of 8 + 18·10 = 188, which is
 * 0xbc.
 */
const styles: [string, Partial<TerminalStyle>][] = [
  ['0', { foregroundDefault: true, backgroundDefault: true, flags: 0, underline: 0 }],
  [
    '31;102',
    { foreground: 0xcc6666, foregroundDefault: false, background: 0xb9ca4a, backgroundDefault: false },
  ],
  ['38;5;9;48;5;16', { foreground: 0xd54e53, background: 0x000000, backgroundDefault: false }],
  ['38;5;123;48;5;250', { foreground: 0x87ffff, background: 0xbcbcbc }],
  ['38;2;1;2;3', { foreground: 0x010203 }],
  [
    '38:2:1:2:3;48:2::4:5:6;4;58:2:7:8:9',
    { foreground: 0x010203, background: 0x040506, underlineColor: 0x070809 },
  ],
  ['1;2;3;7;8;9;53', { flags: 1 + 2 + 4 + 16 + 32 + 64 + 128 }],
  ['4', { underline: 1 }],
  ['21', { underline: 2 }],
  ['4:3;58;2;0;0;0', { underline: 3, underlineColor: 0 }],
  ['4;58;5;1;59', { underline: 1, underlineColor: undefined }],
]

test.each(styles)('SGR %s', (codes, style) => {
  // `toMatchObject` wants an expected key to exist even when its value is undefined, so the key is
  // put in first and a decoded colour overrides it.
  expect({ underlineColor: undefined, ...firstRow(`\x1b[${codes}mx`).runs[0]!.style }).toMatchObject(style)
})

test('a link goes on in the next row and keeps its own underline', () => {
  // The target keeps its own semicolon, since only the first two separate fields. 30 letters do
  // not fit into 20 columns, which sets `wrapped`.
  const row = firstRow(`\x1b]8;id=1;http://a/b;c\x07\x1b[4m${'x'.repeat(30)}\x1b]8;;\x07`)
  expect(row).toMatchObject({ wrapped: true, runs: [{ hyperlink: 'http://a/b;c', style: { underline: 1 } }] })
})

test('an empty target ends a link, also with an id', () => {
  const { runs } = firstRow('\x1b]8;id=x;http://a\x07in\x1b]8;id=x;\x07out')
  expect(runs.map(({ hyperlink }) => hyperlink)).toEqual(['http://a', ''])
})

test('of very many links the oldest become plain text', () => {
  // Each target has about 4,000 characters, far below the share of 1,000,000 / 3 that `encodeRow`
  // allows a row of this screen. The link of row 0 is therefore already gone in the emulator.
  const link = (_: unknown, number: number) => `\x1b]8;;http://${number}/${'x'.repeat(4000)}\x07a\r\n`
  const rows = rowsAfter(Buffer.from(Array.from({ length: 900 }, link).join('')))
  expect(rows[0]!.runs).toMatchObject([{ text: 'a', hyperlink: '' }])
  expect(rows[800]!.runs[0]!.hyperlink).toMatch('http://800/')
})

/**
 * Spreading the string gives single code points, so joiners, skin tones and combining marks also
 * turn up alone and in odd places.
 */
const anyScript = fc.string({
  unit: fc.oneof(
    fc.string({ unit: 'grapheme', minLength: 1, maxLength: 1 }),
    fc.constantFrom(...'a —“👍🏽🇩🇪👨‍👩❤️⚠🛠⏺क्षिกำ각한中\u0301\u0600\u2028'),
  ),
  size: 'medium',
})

test('text of all scripts gives the same screen, wherever its bytes are cut', () => {
  fc.assert(
    fc.property(anyScript, fc.infiniteStream(fc.integer({ min: 1, max: 9 })), (text, lengths) => {
      const bytes = Buffer.from(text)
      const pieces: Uint8Array[] = []
      for (let start = 0; start < bytes.length; start += pieces.at(-1)!.length) {
        // Pieces of 1 to 9 bytes also cut through characters of several bytes. `subarray` stops at
        // the end, and a piece has at least one byte, so the loop moves on.
        pieces.push(bytes.subarray(start, start + lengths.next().value))
      }
      expect(rowsAfter(...pieces)).toEqual(rowsAfter(bytes))
    }),
  )
})

test('clients find every grapheme in the cell where the emulator has it', () => {
  fc.assert(
    fc.property(anyScript, text => {
      // The bars give a leading mark something to join and keep blanks at the end from being
      // dropped.
      const line = `|${text}|`
      // A joiner that joins nothing, as after the end of a line, has no cell.
      const shown = graphemes(line).map(grapheme => grapheme.replace(/^\u200d+/, ''))
      // Only row 0 is read, so the line has to fit into one row.
      const emulator = new Emulator(1000, 1, 0, { answered() {}, rang() {}, titled() {} })
      emulator.parse(Buffer.from(line))
      const cells: EmulatorCell[] = []
      emulator.readRow(0, cells)
      // A cell without `text` holds a single code point, from which its text is made for the
      // comparison.
      expect(
        cells.map(({ text, code, column, columns }) => ({
          text: text ?? String.fromCodePoint(code),
          column,
          columns,
        })),
      ).toEqual(graphemeCells(shown.join('')))
    }),
  )
})
