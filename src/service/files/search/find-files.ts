/*
 * Finds files and folders whose path below the root fits a query. The walk gives the folders, each
 * entry is sorted into a bucket by rank, and details are read only for the best ones at the end.
 */
import type { FileSearchResult } from '../../../domain/files/file-records'
import { fileRanking } from '../../../domain/files/file-search'
import { childFilePath } from '../../../domain/files/paths'
import { readFileEntry } from '../file-entry'
import { isStopped, type StopSign, walk } from './walk'

const MOST_ENTRIES = 500
const MOST_UNREADABLE = 100

export async function findFiles(
  root: string,
  query: string,
  includeExcluded: boolean,
  stop: StopSign,
  silent: Set<string>,
): Promise<FileSearchResult> {
  const rankOf = fileRanking(query)
  const start = childFilePath(root, '')
  /** By rank. Within one they stay as they were found, the nearest first. */
  const found: string[][] = []
  const unreadablePaths: string[] = []
  let count = 0
  for await (const { folder, entries } of walk(root, includeExcluded, stop, silent)) {
    if (!entries && unreadablePaths.length < MOST_UNREADABLE) unreadablePaths.push(folder.slice(0, -1) || '/')
    const way = folder.slice(start.length)
    for (const { name } of entries ?? []) {
      const rank = rankOf(way + name)
      if (rank === undefined) continue
      count++
      // A rank without entries leaves a hole, which `flat` skips.
      found[rank] ??= []
      // One rank can fill the whole answer but no more, so further paths are only counted, for
      // `truncated`.
      if (found[rank].length < MOST_ENTRIES) found[rank].push(folder + name)
    }
  }
  const truncated = count > MOST_ENTRIES || isStopped(stop)
  const best = found
    .flat()
    .filter(path => !silent.has(path))
    .slice(0, MOST_ENTRIES)
  // An entry whose details cannot be read, perhaps deleted since the walk, is left out.
  const reads = best.map(path => readFileEntry(path, silent.size === 0).catch(() => undefined))
  const entries = await Promise.all(reads)
  return { entries: entries.filter(entry => entry !== undefined), truncated, unreadablePaths }
}
