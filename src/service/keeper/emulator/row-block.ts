import { type Line, NULL_CELL } from './internals'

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
  /** Of the few rows that have more than numbers. */
  private readonly extras = new Map<number, Pick<Row, '_combined' | '_extendedAttrs'>>()

  /** Answers false when there is no room left. */
  add({ _data: data, isWrapped, _combined, _extendedAttrs }: Row): boolean {
    const { numbers, rows } = this
    const start = this.endOf(rows - 1)
    let length = data.length
    while (length > 0 && data[length - 3] === NULL_CELL && !data[length - 2] && !data[length - 1]) length -= 3
    if (start + length + rows >= SIZE) return false
    numbers.set(length < data.length ? data.subarray(0, length) : data, start)
    numbers[SIZE - 1 - rows] = (start + length) * 2 + Number(isWrapped)
    if (hasAny(_combined) || hasAny(_extendedAttrs)) this.extras.set(rows, { _combined, _extendedAttrs })
    this.rows += 1
    this.longest = Math.max(this.longest, length / 3)
    this.hasWrapped ||= isWrapped
    return true
  }

  read(row: number): Row {
    const { _combined = NOTHING, _extendedAttrs = NOTHING } = this.extras.get(row) ?? {}
    const _data = this.numbers.subarray(this.endOf(row - 1), this.endOf(row))
    return { _data, isWrapped: this.isWrapped(row), _combined, _extendedAttrs }
  }

  isWrapped(row: number): boolean {
    return this.numbers[SIZE - 1 - row]! % 2 === 1
  }

  /** Keeps the first rows alone. */
  cut(rows: number): void {
    for (const row of this.extras.keys()) if (row >= rows) this.extras.delete(row)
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
