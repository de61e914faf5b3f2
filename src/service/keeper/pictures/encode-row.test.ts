import { expect, test } from 'vitest'
import type { TerminalRow, TerminalStyle } from '../../../domain/terminals/grid'
import {
  decodeWirePayload,
  loadWireType,
  resolveProtocolSchemaPath,
} from '../../../infrastructure/wire/wire-message'
import { Emulator } from '../emulator/emulator'
import { encodeRow } from './encode-row'

const rowType = loadWireType(resolveProtocolSchemaPath(), 'TerminalRow')

function firstRow(output: string): TerminalRow {
  const emulator = new Emulator(20, 3, 100, { answered() {}, rang() {}, titled() {} })
  emulator.parse(Buffer.from(output))
  return decodeWirePayload(rowType, encodeRow(emulator, 0)) as unknown as TerminalRow
}

const texts: [string, [number, string][]][] = [
  ['one style   ', [[0, 'one style']]],
  ['a\x1b[5Gb', [[0, 'a   b']]],
  ['한글 中', [[0, '한글 中']]],
  // Two cells here, one by the client's rule.
  [
    'a✅✅b',
    [
      [0, 'a'],
      [1, '✅'],
      [3, '✅'],
      [5, 'b'],
    ],
  ],
  // Programs count the parts, clients see one character.
  [
    '👍🏽x',
    [
      [0, '👍'],
      [2, '🏽x'],
    ],
  ],
  [
    '🇩🇪',
    [
      [0, '🇩'],
      [1, '🇪'],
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

const styles: [string, Partial<TerminalStyle>][] = [
  ['0', { foregroundDefault: true, backgroundDefault: true, flags: 0, underline: 0 }],
  [
    '31;102',
    { foreground: 0xcc6666, foregroundDefault: false, background: 0xb9ca4a, backgroundDefault: false },
  ],
  ['38;5;9;48;5;16', { foreground: 0xd54e53, background: 0x000000, backgroundDefault: false }],
  ['38;5;123;48;5;250', { foreground: 0x87ffff, background: 0xbcbcbc }],
  ['38;2;1;2;3', { foreground: 0x010203 }],
  ['1;2;3;7;8;9;53', { flags: 1 + 2 + 4 + 16 + 32 + 64 + 128 }],
  ['4', { underline: 1 }],
  ['21', { underline: 2 }],
  ['4:3;58;2;0;0;0', { underline: 3, underlineColor: 0 }],
  ['4;58;5;1;59', { underline: 1, underlineColor: undefined }],
]

test.each(styles)('SGR %s', (codes, style) => {
  expect({ underlineColor: undefined, ...firstRow(`\x1b[${codes}mx`).runs[0]!.style }).toMatchObject(style)
})

test('a link goes on in the next row and keeps its own underline', () => {
  const row = firstRow(`\x1b]8;id=1;http://a/b;c\x07\x1b[4m${'x'.repeat(30)}\x1b]8;;\x07`)
  expect(row).toMatchObject({ wrapped: true, runs: [{ hyperlink: 'http://a/b;c', style: { underline: 1 } }] })
})
