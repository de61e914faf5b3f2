import type { TerminalMouseEncoding } from '../../../../domain/terminals/grid'
import type { CellPoint } from '../cell-point'

export interface MouseReport {
  /** The button's code with the bits of motion and modifiers. */
  button: number
  isRelease: boolean
  cell: CellPoint
  /** From the view's corner, in whole pixels. */
  pixel: { x: number; y: number }
}

/** The bytes by which a program learns of the mouse. They are not always valid UTF-8. */
export function encodeMouseReport(encoding: TerminalMouseEncoding, report: MouseReport): Uint8Array {
  const { button, isRelease, cell, pixel } = report
  switch (encoding) {
    case 'TERMINAL_MOUSE_ENCODING_SGR':
      return sgrReport(button, cell.column, cell.row, isRelease)
    case 'TERMINAL_MOUSE_ENCODING_SGR_PIXELS':
      return sgrReport(button, pixel.x, pixel.y, isRelease)
    case 'TERMINAL_MOUSE_ENCODING_LEGACY':
      return Uint8Array.of(0x1b, 0x5b, 0x4d, ...oldValues(report, 223))
    case 'TERMINAL_MOUSE_ENCODING_UTF8':
      return new TextEncoder().encode(`\x1b[M${String.fromCharCode(...oldValues(report, 2015))}`)
  }
}

function sgrReport(button: number, x: number, y: number, isRelease: boolean): Uint8Array {
  return new TextEncoder().encode(`\x1b[<${button};${x + 1};${y + 1}${isRelease ? 'm' : 'M'}`)
}

/** The old encodings do not tell which button was released, and their range is limited. */
function oldValues({ button, isRelease, cell }: MouseReport, most: number): [number, number, number] {
  const place = (index: number) => Math.min(most, index + 1) + 32
  return [(isRelease ? 3 : button) + 32, place(cell.column), place(cell.row)]
}
