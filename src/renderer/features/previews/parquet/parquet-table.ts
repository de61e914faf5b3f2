import type { TableMatch } from '../../../../domain/previews/data-search'
import { SearchSlicer } from '../../../kit/find/search-slicer'
import type { SearchOptions, SearchResult } from '../../../kit/find/use-data-search'
import type { ParquetDescription } from './parquet-reader'
import type { ParquetAnswer, ParquetCall, ParquetCalls } from './parquet-worker'
import ParquetWorker from './parquet-worker?worker'

interface Waiting {
  resolve(value: unknown): void
  reject(failure: Error): void
}

/** An open file, of which a worker reads what is asked for. */
export class ParquetTable {
  description!: ParquetDescription
  readonly #worker = new ParquetWorker()
  readonly #waiting = new Map<number, Waiting>()
  #lastId = 0

  constructor() {
    this.#worker.addEventListener('message', ({ data }: MessageEvent<ParquetAnswer>) => {
      const waiting = this.#waiting.get(data.id)!
      this.#waiting.delete(data.id)
      if ('error' in data) waiting.reject(new Error(data.error))
      else waiting.resolve(data.value)
    })
  }

  async open(url: string, size: number): Promise<void> {
    this.description = await this.#call('open', url, size)
  }

  readRows(start: number, end: number): Promise<string[][]> {
    return this.#call('readRows', start, end)
  }

  /** Goes through one group of rows after the other, and in it through one column after the other. */
  async search(
    pattern: RegExp,
    { signal, onProgress, found }: SearchOptions<TableMatch>,
    cap: number,
  ): Promise<SearchResult<TableMatch>> {
    const slicer = new SearchSlicer(signal)
    const { columns, groups, rowCount } = this.description
    for (const [group, start] of groups.slice(0, -1).entries()) {
      const end = groups[group + 1]!
      const inGroup: TableMatch[] = []
      for (const column of columns.keys()) {
        await slicer.pause()
        // One more than can be kept tells that there are more.
        const rows = await this.#call('findRows', start, end, column, pattern, cap + 1)
        for (const row of rows) inGroup.push({ row: start + row, column })
        onProgress((start + ((end - start) * (column + 1)) / columns.length) / Math.max(1, rowCount))
      }
      inGroup.sort((one, other) => one.row - other.row || one.column - other.column)
      for (const match of inGroup) {
        if (found.length === cap) return { matches: found, truncated: true }
        found.push(match)
      }
      onProgress(end / Math.max(1, rowCount))
    }
    return { matches: found, truncated: false }
  }

  close(): void {
    this.#worker.terminate()
  }

  #call<Name extends keyof ParquetCalls>(
    name: Name,
    ...words: Parameters<ParquetCalls[Name]>
  ): ReturnType<ParquetCalls[Name]> {
    const id = ++this.#lastId
    this.#worker.postMessage({ id, name, words } satisfies ParquetCall)
    return new Promise<unknown>((resolve, reject) =>
      this.#waiting.set(id, { resolve, reject }),
    ) as ReturnType<ParquetCalls[Name]>
  }
}
