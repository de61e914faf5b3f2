/*
 * Gives the window a Parquet table that is decoded in another process. A call goes out with a
 * number and waits in a map for the answer with that number. Meanwhile the process can ask for
 * parts of the file through the same port, and they are read here and sent over. `open` has to
 * finish before rows are read or searched, because it sets the file and the description. `close`
 * ends the process.
 */
import { type AsyncBuffer, asyncBufferFromUrl } from 'hyparquet'
import { errorMessage } from '../../../../domain/error-message'
import type { TableMatch } from '../../../../domain/previews/data-search'
import { t } from '../../../../locales/i18n'
import { SearchSlicer } from '../../../kit/find/search-slicer'
import type { SearchOptions, SearchResult } from '../../../kit/find/use-data-search'
import { startProgram } from '../process-program'
import { requireInTime } from '../require-in-time'
import type { ParquetAnswer, ParquetCall, ParquetCalls, ParquetPart } from './parquet-program'
import program from './parquet-program?worker&url'
import type { ParquetDescription } from './parquet-reader'

const LONGEST_READING_MS = 60_000
/** The window has to hold each part. A broken file can ask for gigabytes. */
const LARGEST_PART_BYTES = 1024 ** 3

type AnswerTo<Name extends keyof ParquetCalls> = Awaited<ReturnType<ParquetCalls[Name]>>

interface Waiting {
  resolve(value: unknown): void
  reject(failure: Error): void
}

/** An open file, of which a process of its own decodes what is asked for. */
export class ParquetTable {
  description!: ParquetDescription
  /**
   * Starts with the object, even before `open`, so whoever makes a table has to close it.
   */
  readonly #process = startProgram(program)
  readonly #waiting = new Map<number, Waiting>()
  #lastId = 0
  #file!: AsyncBuffer

  constructor() {
    this.#process.port.onmessage = ({
      data,
      ports: [itsPort],
    }: MessageEvent<ParquetAnswer | ParquetPart>) => {
      // Only a request for a part has `start`, and it brings the port for its reply.
      if ('start' in data) void this.#sendPart(data, itsPort!)
      else this.#settle(data)
    }
  }

  async open(url: string, size: number): Promise<void> {
    // Must be there before the call, since the process asks for parts of it while it opens. The
    // known size spares a request for the length.
    this.#file = await asyncBufferFromUrl({ url, byteLength: size })
    this.description = await this.#call('open', size)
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
    // The last entry is only an end: 0, 1000, 1500 are two groups, from 0 to 1000 and from 1000 to
    // 1500.
    for (const [group, start] of groups.slice(0, -1).entries()) {
      const end = groups[group + 1]!
      const inGroup: TableMatch[] = []
      for (const column of columns.keys()) {
        await slicer.pause()
        // One more than can be kept tells that there are more.
        const rows = await this.#call('findRows', start, end, column, pattern, cap + 1)
        // Rows are counted from the start of the group: 5 in a group from 1000 is row 1005.
        for (const row of rows) inGroup.push({ row: start + row, column })
        // Columns count as parts of the group: after two of four in rows 1000 to 1500 of 1500, it
        // is 1250 / 1500, or about 0.83.
        onProgress((start + ((end - start) * (column + 1)) / columns.length) / Math.max(1, rowCount))
      }
      // Matches came column by column, and are put in the order of reading. The limit for each
      // column loses none of the first `cap`, as those it leaves out come after more than `cap`
      // others.
      inGroup.sort((one, other) => one.row - other.row || one.column - other.column)
      for (const match of inGroup) {
        // Reached only with a match too many, so exactly `cap` matches do not count as truncated.
        if (found.length === cap) return { matches: found, truncated: true }
        found.push(match)
      }
      onProgress(end / Math.max(1, rowCount))
    }
    return { matches: found, truncated: false }
  }

  close(): void {
    this.#process.end()
  }

  async #sendPart({ start, end = this.#file.byteLength }: ParquetPart, asker: MessagePort): Promise<void> {
    try {
      if (end - start > LARGEST_PART_BYTES) throw new Error(t('files.pdf.tooSlow'))
      const part = await this.#file.slice(start, end)
      // The bytes are handed over and not copied, and cannot be used here afterwards.
      asker.postMessage(part, [part])
    } catch (failure) {
      asker.postMessage(errorMessage(failure))
    }
  }

  #settle(answer: ParquetAnswer): void {
    const waiting = this.#waiting.get(answer.id)!
    this.#waiting.delete(answer.id)
    if ('error' in answer) waiting.reject(new Error(answer.error))
    else waiting.resolve(answer.value)
  }

  async #call<Name extends keyof ParquetCalls>(
    name: Name,
    ...words: Parameters<ParquetCalls[Name]>
  ): Promise<AnswerTo<Name>> {
    const id = ++this.#lastId
    this.#process.port.postMessage({ id, name, words } satisfies ParquetCall)
    // Registered after the message is sent, but still before an answer can be handled, as nothing
    // is awaited in between.
    const answer = new Promise<AnswerTo<Name>>((resolve, reject) =>
      this.#waiting.set(id, { resolve: resolve as Waiting['resolve'], reject }),
    )
    try {
      // An answer has already taken its entry from the map by the time this goes on. An entry that
      // is still there means that none came.
      return await requireInTime(answer, LONGEST_READING_MS)
    } finally {
      // A process that is still busy with it is of no more use.
      if (this.#waiting.delete(id)) this.close()
    }
  }
}
