import { isWideCodePoint, standsAlone, textColumns } from '../../../domain/terminals/cells'
import type { CellStyle } from '../emulator/cell-styles'
import type { Emulator, EmulatorCell } from '../emulator/emulator'
import { WireWriter } from './wire-writer'

/** Every run repeats its link's target, and a whole picture has to fit into one message. */
const MOST_LINK_TEXT_ON_SCREEN = 1_000_000

const writer = new WireWriter()
const cells: EmulatorCell[] = []

/**
 * One row as a `TerminalRow`. Clients find the cells in a run's text, so a run ends between two cells whose texts
 * would read as one grapheme, as a hand and a skin tone that were printed apart.
 */
export function encodeRow(emulator: Emulator, row: number): Buffer {
  writer.flag(1, emulator.isWrapped(row))
  const count = emulator.readRow(row, cells)
  let linkRoom = MOST_LINK_TEXT_ON_SCREEN / emulator.rows
  for (let first = 0; first < count; ) {
    let next = first + 1
    if (hasClientWidth(cells[first]!)) {
      while (next < count && continuesRun(cells[next - 1]!, cells[next]!)) next += 1
    }
    const { hyperlink } = cells[first]!.style
    linkRoom -= hyperlink.length
    writeRun(first, next, linkRoom < 0 ? '' : hyperlink)
    first = next
  }
  return writer.take()
}

function writeRun(first: number, end: number, hyperlink: string): void {
  const { column, style } = cells[first]!
  const run = writer.open(2)
  writer.number(1, column)
  const text = writer.open(2)
  for (let index = first; index < end; index++) {
    const cell = cells[index]!
    if (cell.text === undefined) writer.codePoint(cell.code)
    else writer.characters(cell.text)
  }
  writer.close(text)
  writer.text(3, hyperlink)
  writer.message(4, encodedStyle(style))
  writer.close(run)
}

function continuesRun(previous: EmulatorCell, cell: EmulatorCell): boolean {
  if (previous.style !== cell.style || !hasClientWidth(cell)) return false
  if (isPlain(previous) && isPlain(cell)) return true
  return countColumns(textOf(previous) + textOf(cell)) === previous.columns + cell.columns
}

function hasClientWidth(cell: EmulatorCell): boolean {
  if (isPlain(cell)) return isWideCodePoint(cell.code) === (cell.columns === 2)
  return countColumns(textOf(cell)) === cell.columns
}

function isPlain(cell: EmulatorCell): boolean {
  return cell.text === undefined && standsAlone(cell.code)
}

function textOf(cell: EmulatorCell): string {
  return cell.text ?? String.fromCodePoint(cell.code)
}

/** Counting takes longer than all the rest of a row, and the same few emoji come again and again. */
function countColumns(text: string): number {
  let columns = counted.get(text)
  if (columns === undefined) {
    columns = textColumns(text)
    if (counted.size >= MOST_COUNTED) counted.clear()
    counted.set(text, columns)
  }
  return columns
}

const MOST_COUNTED = 10_000
const counted = new Map<string, number>()

function encodedStyle(style: CellStyle): Buffer {
  let encoded = styles.get(style)
  if (!encoded) {
    encoded = encodeStyle(style)
    styles.set(style, encoded)
  }
  return encoded
}

const styles = new WeakMap<CellStyle, Buffer>()
const styleWriter = new WireWriter()

function encodeStyle(style: CellStyle): Buffer {
  styleWriter.number(1, style.foreground)
  styleWriter.number(2, style.background)
  styleWriter.flag(3, style.foregroundDefault)
  styleWriter.flag(4, style.backgroundDefault)
  styleWriter.number(5, style.flags)
  styleWriter.number(6, style.underline)
  if (style.underlineColor !== undefined) styleWriter.present(7, style.underlineColor)
  return styleWriter.take()
}
