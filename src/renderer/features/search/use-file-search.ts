/*
 * Searches the shown workspace's folder for files that match the query, after a short pause in
 * typing. An answer is stored together with the search it belongs to, and comparing the two while
 * rendering tells whether a search is still open.
 */
import { useEffect, useState } from 'react'
import { parseSearchQuery } from '../../../domain/search/unified-search'
import { diffBasePath } from '../../model/folders/repository'
import { useShell } from '../../model/state/shell-store'

const SEARCH_FILE_LIMIT = 40
const SEARCH_FILE_DEBOUNCE_MS = 150
const SHORTEST_FILE_TEXT = 2
/**
 * One shared array, so that finding nothing does not look like a change to a memo that depends on
 * the paths.
 */
const NO_FILES: readonly string[] = []

interface FileSearch {
  /** The folder that is searched, null while files are not asked for. */
  folder: string | null
  isSearching: boolean
  paths: readonly string[]
}

/** The files that a query finds in the shown workspace. A search that fails finds none. */
export function useFileSearch(query: string): FileSearch {
  const { kind, text } = parseSearchQuery(query)
  // A single letter starts no search, and neither does a prefix for another kind.
  const isForFiles = (kind === null || kind === 'file') && text.length >= SHORTEST_FILE_TEXT
  const root = useShell(state => (state.connectionState === 'connected' ? diffBasePath(state) : null))
  const folder = isForFiles ? root : null
  // Names one search. When "main" becomes "mainx", the stored answer stops matching in that same
  // render, so `isSearching` is true before the effect has even started its timer.
  const wanted = `${kind} ${text} ${folder}`
  const [answer, setAnswer] = useState({ wanted: '', paths: NO_FILES })

  useEffect(() => {
    if (folder === null) return
    let isWanted = true
    const search = async () => {
      const paths = await findFiles(folder, text).catch(() => NO_FILES)
      if (isWanted) setAnswer({ wanted, paths })
    }
    const timer = setTimeout(search, SEARCH_FILE_DEBOUNCE_MS)
    return () => {
      isWanted = false
      clearTimeout(timer)
    }
  }, [folder, text, wanted])

  const isAnswered = answer.wanted === wanted
  return {
    folder,
    isSearching: folder !== null && !isAnswered,
    paths: folder !== null && isAnswered ? answer.paths : NO_FILES,
  }
}

async function findFiles(folder: string, text: string): Promise<string[]> {
  // Folders are removed before the cut, so they do not use up places among the 40.
  const { entries } = await quilfen.searchFiles(folder, text, false)
  return entries
    .filter(({ isDirectory }) => !isDirectory)
    .slice(0, SEARCH_FILE_LIMIT)
    .map(({ path }) => path)
}
