/*
 * Gathers what the address bar can offer for a typed text. The history is fetched when suggestions
 * become wanted, the search engine's values after a pause in typing, and both are kept in state
 * until addressSuggestions combines them with the current text.
 */
import { useEffect, useMemo, useState } from 'react'
import type { BrowserHistoryEntry } from '../../../../domain/browser/browser-view'
import { type AddressSuggestion, addressSuggestions, type SearchSuggestions } from './address-suggestions'
import { typedInput } from './typed-input'

/** A pause in typing, after which the search engine is asked. */
const PAUSE_MS = 120

/** Without history or search engine there are the suggestions that need neither. */
export function useAddressSuggestions(
  browserId: string,
  text: string,
  isWanted: boolean,
): AddressSuggestion[] {
  const [history, setHistory] = useState<readonly BrowserHistoryEntry[]>([])
  const [found, setFound] = useState<SearchSuggestions>({ query: '', values: [] })
  const input = typedInput(text)
  // Empty when nothing is to be asked: suggestions are not wanted, or the text resolves to
  // something other than a search.
  const query = isWanted && input.kind === 'search' ? input.query : ''

  useEffect(() => {
    if (isWanted) quilfen.listBrowserHistory().then(setHistory, () => {})
  }, [isWanted])

  useEffect(() => {
    if (query === '') return
    let isCurrent = true
    const timer = setTimeout(async () => {
      const values = await quilfen.getBrowserSearchSuggestions(browserId, query).catch(() => undefined)
      // An answer to an earlier query is dropped, and a failed request leaves the previous values,
      // which carry the query they belong to.
      if (isCurrent && values) setFound({ query, values })
    }, PAUSE_MS)
    return () => {
      isCurrent = false
      clearTimeout(timer)
    }
  }, [browserId, query])

  return useMemo(
    () => (isWanted ? addressSuggestions(text, history, found, Date.now()) : []),
    [isWanted, text, history, found],
  )
}
