/*
 * Tests the cells row by row and from left to right, and collects the hits in the `found` array
 * that the caller passes in and also gets back.
 */
import { MAX_DATA_SEARCH_MATCHES, type TableMatch } from '../../../../domain/previews/data-search'
import { SearchSlicer } from '../../../kit/find/search-slicer'
import type { SearchOptions, SearchResult } from '../../../kit/find/use-data-search'

/** Finds cells from the row `firstRow` on, which is row 0 of the matches. */
export async function searchTableRows(
  rows: readonly (readonly string[])[],
  firstRow: number,
  pattern: RegExp,
  { signal, onProgress, found }: SearchOptions<TableMatch>,
): Promise<SearchResult<TableMatch>> {
  const slicer = new SearchSlicer(signal)
  const total = Math.max(1, rows.length - firstRow)
  for (let index = firstRow; index < rows.length; index++) {
    const row = index - firstRow
    // Counts from the start of `rows`. With a `firstRow` of 1, the first pause comes at index 256,
    // where `row` is 255.
    if (index % 256 === 0) {
      await slicer.pause()
      onProgress(row / total)
    }
    for (const [column, text] of rows[index]!.entries()) {
      if (!pattern.test(text)) continue
      // Reached only by one match more than fit, so exactly the maximum still counts as complete.
      if (found.length === MAX_DATA_SEARCH_MATCHES) return { matches: found, truncated: true }
      found.push({ row, column })
    }
  }
  return { matches: found, truncated: false }
}
