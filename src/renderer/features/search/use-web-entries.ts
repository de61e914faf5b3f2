/*
 * Builds the entries that lead to the web or to an agent, from the query, the browser's history
 * and search suggestions. The history is read once, while suggestions are asked for after a pause
 * in typing. Both start empty, so entries appear without waiting for them.
 */
import { useEffect, useMemo, useState } from 'react'
import type { LaunchAgent } from '../../../domain/agents/launch-agents'
import type { BrowserHistoryEntry } from '../../../domain/browser/browser-view'
import { useTranslator } from '../../kit/localization/use-translator'
import { webEntries, webInput } from './entries/web-entries'
import type { SearchEntry } from './search-entry'

const SEARCH_SUGGESTION_DEBOUNCE_MS = 150
const NO_SUGGESTIONS: readonly string[] = []

export function useWebEntries(
  query: string,
  agent: LaunchAgent | null,
  askNotice: string | null,
): SearchEntry[] {
  const { t } = useTranslator()
  const visits = useVisits()
  const input = webInput(query)
  // Text that is taken for an address becomes '' here, for which no suggestions are requested.
  const suggestions = useSuggestions(input?.kind === 'search' ? input.query : '')
  return useMemo(() => {
    // Without a notice nothing can be asked. A notice without an agent is still passed on, because
    // it says why there is nobody.
    const ask = askNotice === null ? null : { agent, notice: askNotice }
    return webEntries(t, query, ask, visits, suggestions)
  }, [t, query, agent, askNotice, visits, suggestions])
}

/** What the browser has shown before. When it cannot tell, there is just less to find. */
function useVisits(): readonly BrowserHistoryEntry[] {
  const [visits, setVisits] = useState<readonly BrowserHistoryEntry[]>([])
  useEffect(() => {
    quilfen.listBrowserHistory().then(setVisits, () => {})
  }, [])
  return visits
}

/** What others search for who begin like this. */
function useSuggestions(text: string): readonly string[] {
  const [answer, setAnswer] = useState({ text: '', values: NO_SUGGESTIONS })
  useEffect(() => {
    if (text === '') return
    let isWanted = true
    const ask = async () => {
      const values = await quilfen.getBrowserSearchSuggestions(null, text).catch(() => NO_SUGGESTIONS)
      if (isWanted) setAnswer({ text, values })
    }
    const timer = setTimeout(ask, SEARCH_SUGGESTION_DEBOUNCE_MS)
    return () => {
      isWanted = false
      clearTimeout(timer)
    }
  }, [text])
  // Suggestions for "ca" are not shown for "cat"; the list is empty until the answer for "cat" is
  // there.
  return answer.text === text ? answer.values : NO_SUGGESTIONS
}
