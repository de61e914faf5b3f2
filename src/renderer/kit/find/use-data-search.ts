/*
 * Turns what is typed into a pattern after a short pause, then runs the given search with it and
 * publishes matches as they come. The first effect sets the pattern from `open` and `query`; the
 * second starts a search for each new pattern or function and aborts the one before. The caller
 * has to keep `search` the same between renders, since a new function starts everything over.
 */
import { useEffect, useState } from 'react'
import { errorMessage } from '../../../domain/error-message'
import { dataSearchPattern } from '../../../domain/previews/data-search'
import type { FindControl } from './find-control'
import { lastFindQuery, rememberFindQuery } from './last-find-query'

const SEARCH_DEBOUNCE_MS = 150

export interface SearchOptions<Match> {
  /** The search rejects soon after it is aborted. */
  signal: AbortSignal
  /** Told from time to time, with a share from 0 to 1. Only then are new matches shown. */
  onProgress: (share: number) => void
  /** Takes each match as soon as it is found. */
  found: Match[]
}

export interface SearchResult<Match> {
  matches: Match[]
  truncated: boolean
}

export type SearchFunction<Match> = (
  pattern: RegExp,
  options: SearchOptions<Match>,
) => Promise<SearchResult<Match>>

export interface DataFindControl<Match> extends FindControl {
  matches: readonly Match[]
  /** What is searched for now. */
  pattern: RegExp | null
}

type Progress<Match> = Pick<
  DataFindControl<Match>,
  'matches' | 'searching' | 'progress' | 'truncated' | 'error'
>

const NOTHING = { matches: [], searching: false, progress: null, truncated: false, error: null }

/** Runs one search at a time, and shows what it has found while it goes on. Another function means other data. */
export function useDataSearch<Match>(search: SearchFunction<Match> | null): DataFindControl<Match> {
  const [open, setOpen] = useState(false)
  const [query, setQuery] = useState('')
  const [pattern, setPattern] = useState<RegExp | null>(null)
  const [result, setResult] = useState<Progress<Match>>(NOTHING)
  const [current, setCurrent] = useState(-1)
  const count = result.matches.length

  useEffect(() => {
    const change = () => setPattern(open ? dataSearchPattern(query) : null)
    const timer = setTimeout(change, SEARCH_DEBOUNCE_MS)
    return () => clearTimeout(timer)
  }, [open, query])

  useEffect(() => {
    setCurrent(-1)
    setResult({ ...NOTHING, searching: pattern !== null && search !== null })
    if (!pattern || !search) return
    const abort = new AbortController()
    const { signal } = abort
    const found: Match[] = []
    const show = (shown: Partial<Progress<Match>>) => {
      // An aborted search still settles, and its late matches or rejection must not overwrite what
      // its successor shows.
      if (signal.aborted) return
      setResult(before => ({ ...before, ...shown }))
      const last = (shown.matches ?? found).length - 1
      // No matches give -1, the first ones select 0, and a later index stays unless the list has
      // become shorter.
      setCurrent(index => Math.min(Math.max(index, 0), last))
    }
    let published = ''
    const onProgress = (progress: number) => {
      // Skips a redraw when neither the whole percent nor the count has changed: 0.421 and 0.428
      // with 7 matches both give "42 7".
      const state = `${Math.floor(progress * 100)} ${found.length}`
      if (state === published) return
      published = state
      // A copy, since the search goes on adding to `found`.
      show({ matches: found.slice(), progress })
    }
    search(pattern, { signal, onProgress, found }).then(
      ({ matches, truncated }) => show({ matches, truncated, searching: false, progress: 1 }),
      failure => show({ matches: found.slice(), searching: false, error: errorMessage(failure) }),
    )
    return () => abort.abort()
  }, [pattern, search])

  return {
    ...result,
    open,
    query,
    pattern,
    active: pattern !== null,
    count,
    current,
    show() {
      setOpen(true)
      setQuery(text => lastFindQuery() || text)
    },
    close() {
      setOpen(false)
      // Goes past `rememberFindQuery`, so that the next `show` brings the last text back.
      setQuery('')
    },
    setQuery(text) {
      rememberFindQuery(text)
      setQuery(text)
    },
    // Adding `count` keeps a step back from going below zero: of 5 matches, 0 - 1 leads to 4, and
    // 4 + 1 to 0.
    step: delta => setCurrent(index => (count === 0 ? -1 : (index + delta + count) % count)),
  }
}
