import { type Row, RowBlock } from './row-block'
import { wrapLine } from './wrap-line'

/** Nobody looks for the end of a line that is longer. */
const MOST_TAKEN = 10_000

/**
 * The rows above the screen, counted from the oldest one. The emulator itself has a buffer for each row, of which dozens
 * of terminals would have hundreds of thousands: to look for garbage among them stops every terminal for seconds, and
 * most of their memory never goes back to the system.
 */
export class Scrollback {
  rows = 0
  /** How many rows have left it since the start. */
  discarded = 0
  private blocks: RowBlock[] = []
  /** Rows of the first block that have left already. */
  private surplus = 0
  /** New memory takes the system longer than all the rest. */
  private spare: RowBlock | undefined

  constructor(private mostRows: number) {}

  get limit(): number {
    return this.mostRows
  }

  set limit(rows: number) {
    this.mostRows = rows
    this.discard(Math.max(this.rows - rows, 0))
  }

  /** Where a narrower width has made more rows than there may be, they leave as new ones come, and not at once. */
  add(row: Row): void {
    this.keep(row)
    if (this.rows > this.mostRows) this.discard(Math.min(this.rows - this.mostRows, 2))
  }

  /** Lets no other row go for it. */
  keep(row: Row): void {
    if (!this.blocks.at(-1)?.add(row)) {
      const block = this.spare ?? new RowBlock()
      this.spare = undefined
      block.add(row)
      this.blocks.push(block)
    }
    this.rows += 1
  }

  /** Holds until rows are added or taken. */
  read(row: number): Row {
    const [block, index] = this.find(row)
    return block.read(index)
  }

  /** Whether the row continues the one above. */
  isWrapped(row: number): boolean {
    const [block, index] = this.find(row)
    return block.isWrapped(index)
  }

  /** Takes out as many of the last rows, and what else belongs to the first one's line. */
  takeLast(count: number): Row[] {
    let first = Math.max(this.rows - Math.min(count, MOST_TAKEN), 0)
    while (first > 0 && this.rows - first < MOST_TAKEN && this.isWrapped(first)) first -= 1
    const taken: Row[] = []
    for (let row = first; row < this.rows; row++) taken.push(copyOf(this.read(row)))
    for (let left = taken.length; left > 0; ) {
      const block = this.blocks.at(-1)!
      const cut = Math.min(left, block.rows)
      block.cut(block.rows - cut)
      if (block.rows === 0) this.free(this.blocks.pop()!)
      left -= cut
    }
    this.rows = first
    return taken
  }

  /** For rows of another width. The last one must end its line. */
  wrapAnew(oldColumns: number, columns: number): void {
    const { blocks } = this
    let index = this.surplus
    this.blocks = []
    this.surplus = 0
    this.rows = 0
    let line: Row[] = []
    const finishLine = () => {
      for (const row of wrapLine(line, oldColumns, columns)) this.keep(row)
      line = []
    }
    for (const [number, block] of blocks.entries()) {
      if (!block.isWrapped(index)) finishLine()
      const isWhole = line.length === 0 && index === 0 && !blocks[number + 1]?.isWrapped(0)
      if (isWhole && !block.hasWrapped && block.longest <= columns) {
        this.blocks.push(block)
        this.rows += block.rows
        continue
      }
      for (; index < block.rows; index++) {
        if (!block.isWrapped(index)) finishLine()
        line.push(block.read(index))
      }
      index = 0
      line = line.map(copyOf)
      this.free(block)
    }
    finishLine()
  }

  clear(): void {
    this.discard(this.rows)
  }

  /** Gives all memory back. */
  close(): void {
    this.clear()
    this.spare?.release()
    this.spare = undefined
  }

  private discard(count: number): void {
    this.rows -= count
    this.discarded += count
    this.surplus += count
    while (this.blocks[0] && this.surplus >= this.blocks[0].rows) {
      this.surplus -= this.blocks[0].rows
      this.free(this.blocks.shift()!)
    }
  }

  private free(block: RowBlock): void {
    block.cut(0)
    if (this.spare) block.release()
    else this.spare = block
  }

  private find(row: number): [block: RowBlock, index: number] {
    let index = row + this.surplus
    let number = 0
    while (index >= this.blocks[number]!.rows) index -= this.blocks[number++]!.rows
    return [this.blocks[number]!, index]
  }
}

function copyOf(row: Row): Row {
  return { ...row, _data: row._data.slice() }
}
