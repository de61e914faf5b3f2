/*
 * Starts searches in spare threads and bounds how many run and for how long. Both kinds go through
 * `search`, which shares one integer with the thread: setting it to 1 asks the search to return
 * what it has.
 */
import type { CodeSearchResult, CodeSearchRule, FileSearchResult } from '../../../domain/files/file-records'
import { invalidArgument, timedOut } from '../../requests/failure'
import { SpareThreads } from '../../threads/spare-threads'
import type { Thread } from '../../threads/thread'
import { requireFolder } from '../require-folder'
import { silentDrives } from '../silent-drives'
import type { SearchCalls } from './search-thread'
import threadSource from './search-thread?thread'
import { LONGEST_SEARCH_MS, type StopSign } from './walk'

const MOST_AT_ONCE = 4

const threads = new SpareThreads<SearchCalls>(threadSource)
/** The oldest first. */
const running = new Set<() => void>()

export function searchFiles(
  root: string,
  query: string,
  includeExcluded: boolean,
): Promise<FileSearchResult> {
  if (query.trim() === '') throw invalidArgument('The query is empty.')
  return search(root, (thread, ...limits) =>
    thread.call('findFiles', root, query, includeExcluded, ...limits),
  )
}

export function searchCode(root: string, word: string, rules: CodeSearchRule[]): Promise<CodeSearchResult> {
  if (!/^[\w$]+$/.test(word)) throw invalidArgument('The word is no identifier.')
  return search(root, (thread, ...limits) => thread.call('findCode', root, word, rules, ...limits))
}

/** A search that is stopped answers with what it has found. */
async function search<Result>(
  root: string,
  call: (thread: Thread<SearchCalls>, stop: StopSign, silent: Set<string>) => Promise<Result>,
): Promise<Result> {
  await requireFolder(root)
  const silent = await silentDrives(root)
  // Shared memory, because a thread busy with synchronous reads would not get to a message.
  const sign = new Int32Array(new SharedArrayBuffer(4))
  const stop = () => {
    running.delete(stop)
    Atomics.store(sign, 0, 1)
  }
  // The fifth search stops the oldest, as a Set keeps the order of insertion. Nothing is awaited
  // between this check and the `add`, so the set never holds more than four.
  if (running.size === MOST_AT_ONCE) [...running][0]?.()
  running.add(stop)
  return threads.use(async thread => {
    const timers = [
      setTimeout(stop, LONGEST_SEARCH_MS),
      // Only after any program that it may have started has been ended.
      setTimeout(() => thread.end(timedOut()), 2 * LONGEST_SEARCH_MS + 1000),
    ]
    try {
      return await call(thread, sign, silent)
    } finally {
      // Also after a normal end, to free the place in `running`.
      stop()
      timers.forEach(clearTimeout)
    }
  })
}
