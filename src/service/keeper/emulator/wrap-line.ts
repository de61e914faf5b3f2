/*
 * Wraps a line of rows to a new width. The rows are first joined into one run of cells, three
 * numbers to a cell, which is then cut into pieces. Combined characters and extended attributes
 * lie beside the cells by column, so their keys move along. A single row that fits already skips
 * this and comes back as a view of its own cells, good only as long as the given row's memory is.
 */
import { CODE_POINT, IS_COMBINED, NULL_CELL, WIDTH_SHIFT } from './internals'
import type { Row } from './row-block'

/** Divides the rows of one line anew, as the emulator does on its screen. */
export function wrapLine(line: readonly Row[], oldColumns: number, columns: number): Row[] {
  const [first] = line
  if (!first) return []
  if (line.length === 1 && contentLength(first) <= columns)
    return [{ ...first, _data: first._data.subarray(0, columns * 3) }]

  const cells = joinRows(line, oldColumns)
  const length = cells._data.length / 3
  const rows: Row[] = []
  for (let start = 0; start < length || start === 0; ) {
    // At 5 columns, a wide character in the fifth cell moves the end from 5 to 4. A piece of one
    // cell is not shortened, or the start would stay where it is forever.
    let end = Math.min(start + columns, length)
    // A wide character goes to the next row as a whole.
    if (end > start + 1 && widthOf(cells, end - 1) === 2) end -= 1
    rows.push({
      _data: cells._data.subarray(start * 3, end * 3),
      isWrapped: start > 0 || first.isWrapped,
      _combined: shifted(cells._combined, start, end),
      _extendedAttrs: shifted(cells._extendedAttrs, start, end),
    })
    start = Math.max(end, 1)
  }
  return rows
}

function joinRows(line: readonly Row[], columns: number): Omit<Row, 'isWrapped'> {
  const _combined: Row['_combined'] = {}
  const _extendedAttrs: Row['_extendedAttrs'] = {}
  const starts: number[] = []
  let length = 0
  for (const [index, row] of line.entries()) {
    const next = line[index + 1]
    starts.push(length)
    for (const column in row._combined) _combined[length + Number(column)] = row._combined[column]!
    for (const column in row._extendedAttrs)
      _extendedAttrs[length + Number(column)] = row._extendedAttrs[column]
    if (!next) length += contentLength(row)
    else {
      // A wide character had no room in the last column.
      const hasGap = widthOf(next, 0) === 2 && isBlank(row, columns - 1)
      // Five columns with such a gap count as four, so no blank stays inside the joined line.
      length += hasGap ? columns - 1 : columns
    }
  }
  const _data = new Uint32Array(length * 3)
  // Where a row stores fewer cells than its stretch has, the rest stays blank.
  for (let index = 0; index < _data.length; index += 3) _data[index] = NULL_CELL
  for (const [index, row] of line.entries()) {
    const start = starts[index]! * 3
    _data.set(row._data.subarray(0, (starts[index + 1] ?? length) * 3 - start), start)
  }
  return { _data, _combined, _extendedAttrs }
}

function shifted<Value>(record: Record<number, Value>, start: number, end: number): Record<number, Value> {
  const kept = Object.entries(record).filter(([column]) => Number(column) >= start && Number(column) < end)
  return Object.fromEntries(kept.map(([column, value]) => [Number(column) - start, value]))
}

/** In columns, up to the last character. */
function contentLength({ _data }: Row): number {
  let column = _data.length / 3 - 1
  while (column >= 0 && !(_data[column * 3]! & (CODE_POINT | IS_COMBINED))) column -= 1
  // The second half of a wide character holds no code point, so the first half is found: in column
  // 3 it gives 3 + 2 = 5.
  return column < 0 ? 0 : column + (_data[column * 3]! >>> WIDTH_SHIFT)
}

/** Of the character in the cell. Blank ends are left out. */
function widthOf({ _data }: Pick<Row, '_data'>, column: number): number {
  return (_data[column * 3] ?? NULL_CELL) >>> WIDTH_SHIFT
}

function isBlank({ _data }: Row, column: number): boolean {
  return (_data[column * 3] ?? NULL_CELL) === NULL_CELL
}
