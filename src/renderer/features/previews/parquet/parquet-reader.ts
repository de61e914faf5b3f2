import { type AsyncBuffer, parquetMetadataAsync, parquetRead, parquetSchema } from 'hyparquet'
import { compressors } from 'hyparquet-compressors'
import { formatParquetCell } from './parquet-cell'

/** What the end of the file is read by. Most descriptions fit in, and a larger one costs a second request. */
const FOOTER_BYTES = 64 * 1024

export interface ParquetDescription {
  columns: string[]
  rowCount: number
  /** Where each group of rows begins, and after them the end of the last one. */
  groups: number[]
}

export interface ParquetReader {
  description: ParquetDescription
  readRows(start: number, end: number): Promise<string[][]>
  /** The first rows, counted from `start`, whose cell in the column matches. */
  findRows(start: number, end: number, column: number, pattern: RegExp, most: number): Promise<number[]>
}

/** Reads only the parts of the file that are asked for. */
export async function openParquet(file: AsyncBuffer): Promise<ParquetReader> {
  const metadata = await parquetMetadataAsync(file, { initialFetchSize: FOOTER_BYTES })
  const columns = parquetSchema(metadata).children.map(({ element }) => element.name)
  const groups = [0]
  for (const { num_rows } of metadata.row_groups) groups.push(groups.at(-1)! + Number(num_rows))

  const read = async (rowStart: number, rowEnd: number, names?: string[]) => {
    let rows: unknown[][] = []
    await parquetRead({
      file,
      metadata,
      compressors,
      rowStart,
      rowEnd,
      columns: names,
      useOffsetIndex: true,
      onComplete: read => {
        rows = read
      },
    })
    return rows
  }

  return {
    description: { columns, rowCount: Number(metadata.num_rows), groups },
    readRows: async (start, end) => (await read(start, end)).map(row => row.map(formatParquetCell)),
    async findRows(start, end, column, pattern, most) {
      const found: number[] = []
      for (const [index, [value]] of (await read(start, end, [columns[column]!])).entries()) {
        if (found.length === most) break
        if (pattern.test(formatParquetCell(value))) found.push(index)
      }
      return found
    },
  }
}
