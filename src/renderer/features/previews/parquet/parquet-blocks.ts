/**
 * Reads a table in blocks of rows and keeps the cells as text. `show` sets which blocks are wanted
 * and starts reads up to the limit; a finished read drops the farthest blocks, reports itself and
 * starts the next. `cell` looks only at what is kept, so the caller has to ask again after
 * `onRead`.
 */
const PARQUET_BLOCK_ROWS = 256
const PARQUET_CACHED_BLOCKS = 48
const PARQUET_BLOCK_READS = 2

interface Source {
  rowCount: number
  readRows(start: number, end: number): Promise<string[][]>
  /** More cells can be shown. */
  onRead(): void
  onFailure(failure: unknown): void
}

/** Reads the rows in view, and keeps some of those that were. */
export class ParquetBlocks {
  readonly #source: Source
  readonly #blocks = new Map<number, string[][]>()
  readonly #reading = new Set<number>()
  #first = 0
  #last = 0

  constructor(source: Source) {
    this.#source = source
  }

  /** Nothing while the cell's block has not been read. */
  cell(row: number, column: number): string | undefined {
    return this.#blocks.get(blockOf(row))?.[row % PARQUET_BLOCK_ROWS]?.[column]
  }

  /** Rows from `first` to before `end` are in view. */
  show(first: number, end: number): void {
    this.#first = blockOf(first)
    // `end` is not in view itself: rows 200 to 512 need blocks 0 and 1, and one row more needs
    // block 2. An empty range still asks for the block of `first`.
    this.#last = blockOf(Math.max(first, end - 1))
    this.#readOn()
  }

  #readOn(): void {
    for (let block = this.#first; block <= this.#last; block++) {
      // The rest is not queued. A read that succeeds comes back here and goes by the range in view
      // at that time.
      if (this.#reading.size === PARQUET_BLOCK_READS) return
      if (!this.#blocks.has(block) && !this.#reading.has(block)) void this.#read(block)
    }
  }

  async #read(block: number): Promise<void> {
    // `readRows` is called without its object, so it must not depend on `this`.
    const { rowCount, readRows, onRead, onFailure } = this.#source
    const start = block * PARQUET_BLOCK_ROWS
    this.#reading.add(block)
    try {
      // The last block is cut short: of 600 rows, block 2 has 512 to 599.
      this.#blocks.set(block, await readRows(start, Math.min(start + PARQUET_BLOCK_ROWS, rowCount)))
      this.#reading.delete(block)
      this.#forgetFarthest()
      onRead()
      this.#readOn()
    } catch (failure) {
      this.#reading.delete(block)
      onFailure(failure)
    }
  }

  #forgetFarthest(): void {
    // Blocks in view are at 0 and so go last. With 4 to 6 in view, blocks 1 and 9 are both at 3.
    const distance = (block: number) => Math.max(0, this.#first - block, block - this.#last)
    const farthestFirst = [...this.#blocks.keys()].sort((one, other) => distance(other) - distance(one))
    for (const block of farthestFirst.slice(0, Math.max(0, this.#blocks.size - PARQUET_CACHED_BLOCKS)))
      this.#blocks.delete(block)
  }
}

function blockOf(row: number): number {
  return Math.floor(row / PARQUET_BLOCK_ROWS)
}
