/*
 * Compares the bytes of encodeMouseReport for each encoding, with cells counted from zero.
 */
import { expect, test } from 'vitest'
import type { TerminalMouseEncoding } from '../../../../domain/terminals/grid'
import { encodeMouseReport } from './mouse-report'

/**
 * In LEGACY, column 199 becomes 199 + 1 + 32 = 232, or e8, and column 400 is held at 223 + 32 =
 * 255. UTF8 writes 232 as two bytes.
 */
const cases: [
  encoding: string,
  button: number,
  column: number,
  row: number,
  isRelease: boolean,
  bytes: string,
][] = [
  ['SGR', 0, 0, 0, false, '\x1b[<0;1;1M'],
  ['SGR', 0, 199, 0, true, '\x1b[<0;200;1m'],
  ['SGR_PIXELS', 64, 3, 2, false, '\x1b[<64;31;41M'],
  ['LEGACY', 0, 199, 4, false, '\x1b[M \xe8%'],
  ['LEGACY', 0, 400, 4, true, '\x1b[M#\xff%'],
  ['UTF8', 0, 199, 4, false, '\x1b[M \xc3\xa8%'],
]

test.each(cases)('%s: button %i at column %i, row %i', (encoding, button, column, row, isRelease, bytes) => {
  const report = encodeMouseReport(`TERMINAL_MOUSE_ENCODING_${encoding}` as TerminalMouseEncoding, {
    button,
    isRelease,
    cell: { column, row },
    pixel: { x: 30, y: 40 },
  })
  // Each byte becomes the character of the same number, since decoding as UTF-8 would spoil a lone
  // e8 or ff.
  expect(String.fromCharCode(...report)).toBe(bytes)
})
