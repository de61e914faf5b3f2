import { type ParseLocalConfig, parse } from 'papaparse'
import type { SearchSlicer } from '../../../kit/find/search-slicer'

const CHUNK_CHARACTERS = 64 * 1024

/** The package's types know of pieces only for files. */
const parseInPieces = parse as unknown as (text: string, config: ParseLocalConfig<string[], File>) => void

/** Reads a table in slices. Its lines may have different lengths, and blank ones are left out. */
export function readCsv(text: string, slicer: SearchSlicer): Promise<string[][]> {
  const rows: string[][] = []
  return new Promise((resolve, reject) =>
    parseInPieces(text, {
      skipEmptyLines: 'greedy',
      chunkSize: CHUNK_CHARACTERS,
      chunk({ data, errors }, parser) {
        const end = (failure: unknown) => {
          reject(failure)
          // Completes the reading, too.
          parser.abort()
        }
        // Every table with a single column has this one.
        const fault = errors.find(({ code }) => code !== 'UndetectableDelimiter')
        if (fault) return end(new Error(fault.message))
        for (const row of data) rows.push(row)
        parser.pause()
        slicer.pause().then(parser.resume, end)
      },
      complete: () => resolve(rows),
    }),
  )
}
