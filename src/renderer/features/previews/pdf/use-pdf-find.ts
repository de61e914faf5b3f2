/*
 * Connects the find bar to the search that the PDF viewer does itself. Queries and steps go out as
 * events on the viewer's bus, and counts come back as events into state. Without a bus, before the
 * document is open, the bar can be used but nothing is searched.
 */
import { type EventBus, FindState } from 'pdfjs-dist/web/pdf_viewer.mjs'
import { useEffect, useState } from 'react'
import type { FindControl } from '../../../kit/find/find-control'

interface FindCounts {
  /** From 1; 0 for none. */
  current: number
  total: number
  searching: boolean
}

const NO_COUNTS: FindCounts = { current: 0, total: 0, searching: false }

/** The find bar for the viewer's own search. */
export function usePdfFind(bus: EventBus | undefined): FindControl {
  const [open, setOpen] = useState(false)
  const [query, setQuery] = useState('')
  const [counts, setCounts] = useState(NO_COUNTS)
  // A query of nothing but spaces counts as none.
  const active = query.trim() !== ''

  useEffect(() => {
    if (!bus) return
    // This event brings only counts, so whether the search still runs stays as it was.
    const count = ({ matchesCount: { current, total } }: { matchesCount: FindCounts }) =>
      setCounts(before => ({ ...before, current, total }))
    const change = ({ state, matchesCount }: { state: number; matchesCount: FindCounts }) =>
      setCounts({ ...matchesCount, searching: state === FindState.PENDING })
    bus.on('updatefindmatchescount', count)
    bus.on('updatefindcontrolstate', change)
    return () => {
      bus.off('updatefindmatchescount', count)
      bus.off('updatefindcontrolstate', change)
    }
  }, [bus])

  // An empty `type` begins a new search, and 'again' moves on from the current match.
  const find = (text: string, type: '' | 'again', findPrevious: boolean) =>
    bus?.dispatch('find', {
      source: null,
      type,
      query: text,
      caseSensitive: false,
      entireWord: false,
      highlightAll: true,
      findPrevious,
      matchDiacritics: false,
    })
  const end = () => {
    setCounts(NO_COUNTS)
    bus?.dispatch('findbarclose', { source: null })
  }

  // The viewer counts matches from 1 and the bar from 0, so the third is 2 and none is -1.
  return {
    open,
    query,
    active,
    count: counts.total,
    current: counts.current - 1,
    searching: counts.searching,
    progress: null,
    truncated: false,
    error: null,
    show: () => setOpen(true),
    close() {
      setOpen(false)
      setQuery('')
      end()
    },
    // Blank text stays in the field but ends the search, so that no old counts remain.
    setQuery(text) {
      setQuery(text)
      if (text.trim() === '') end()
      else find(text, '', false)
    },
    step(delta) {
      if (active) find(query, 'again', delta < 0)
    },
  }
}
