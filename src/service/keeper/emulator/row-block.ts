import { CODE_POINT, IS_COMBINED, type Line, NULL_CELL } from './internals'

/** What the emulator keeps of a row. */
export type Row = Pick<Line, '_data' | 'isWrapped' | '_combined' | '_extendedAttrs'>

/** In numbers: room for some hundred rows, and for any that a terminal can have. */
const SIZE = 1 << 17

const NOTHING = {}

/** Many rows in one buffer, each without its blank end. */
export class RowBlock {
  rows = 0
  /** In columns. */
  longest = 0
  hasWrapped = false
  /** A resizable one comes from the system page by page, as it is written, and can go back there at any time. */
  private readonly buffer = new ArrayBuffer(SIZE * 4, { maxByteLength: SIZE * 4 })
  /** The cells, row by row, and from the other end on where each row ends, times two, plus one if it is wrapped. */
  private readonly numbers = new Uint32Array(this.buffer)
  /** The texts of all rows, to which their cells point in place of a code point: an object for each row is slow to keep. */
  private readonly combined: string[] = []
  /** Of the few rows that have any. */
  private readonly extendedAttributes = new Map<number, Row['_extendedAttrs']>()

  /** Answers false when there is no room left. */
  add({ _data: data, isWrapped, _combined, _extendedAttrs }: Row): boolean {
    const { numbers, rows } = this
    const start = this.endOf(rows - 1)
    let length = data.length
    while (length > 0 && data[length - 3] === NULL_CELL && !data[length - 2] && !data[length - 1]) length -= 3
    if (start + data.length + rows >= SIZE) return false
    // The next row is written over the blank end.
    numbers.set(data, start)
    numbers[SIZE - 1 - rows] = (start + length) * 2 + Number(isWrapped)
    for (let column = 0; column * 3 < length; column++) {
      const cell = data[column * 3]!
      if (!(cell & IS_COMBINED)) continue
      numbers[start + column * 3] = (cell & ~CODE_POINT) | this.combined.length
      this.combined.push(_combined[column]!)
    }
    if (hasAny(_extendedAttrs)) this.extendedAttributes.set(rows, _extendedAttrs)
    this.rows += 1
    this.longest = Math.max(this.longest, length / 3)
    this.hasWrapped ||= isWrapped
    return true
  }

  read(row: number): Row {
    const _data = this.numbers.subarray(this.endOf(row - 1), this.endOf(row))
    const _combined: Row['_combined'] = {}
    for (let column = 0; column * 3 < _data.length; column++) {
      const cell = _data[column * 3]!
      if (cell & IS_COMBINED) _combined[column] = this.combined[cell & CODE_POINT]!
    }
    const _extendedAttrs = this.extendedAttributes.get(row) ?? NOTHING
    return { _data, isWrapped: this.isWrapped(row), _combined, _extendedAttrs }
  }

  isWrapped(row: number): boolean {
    return this.numbers[SIZE - 1 - row]! % 2 === 1
  }

  /** Keeps the first rows alone. */
  cut(rows: number): void {
    const { numbers, combined, extendedAttributes } = this
    const end = this.endOf(this.rows - 1)
    for (let index = this.endOf(rows - 1); index < end && combined.length > 0; index += 3) {
      if (!(numbers[index]! & IS_COMBINED)) continue
      combined.length = numbers[index]! & CODE_POINT
      break
    }
    for (const row of extendedAttributes.keys()) if (row >= rows) extendedAttributes.delete(row)
    this.rows = rows
    if (rows > 0) return
    this.longest = 0
    this.hasWrapped = false
  }

  /** Gives the memory back. Nothing can be added any more. */
  release(): void {
    this.buffer.resize(0)
  }

  private endOf(row: number): number {
    return row < 0 ? 0 : this.numbers[SIZE - 1 - row]! >>> 1
  }
}

function hasAny(record: object): boolean {
  for (const _ in record) return true
  return false
}
