/*
 * Merges the typed text, visited pages and a search engine's proposals into one short list. A page
 * that completes the text comes first, then the text itself, then other pages, then proposals. The
 * caller passes history, proposals and time, so nothing is fetched here.
 */
import {
  historyCompletesInput,
  type RankedPage,
  rankBrowserHistory,
} from '../../../../domain/browser/browser-omnibox'
import type { BrowserHistoryEntry } from '../../../../domain/browser/browser-view'
import { browserSearchURL } from '../../../../domain/browser/search-engine'
import { t } from '../../../../locales/i18n'
import { typedInput } from './typed-input'

export interface AddressSuggestion {
  kind: 'search' | 'url' | 'history'
  url: string
  label: string
  detail: string
}

/** What a search engine has made of a text. */
export interface SearchSuggestions {
  query: string
  values: readonly string[]
}

const MOST_SUGGESTIONS = 8

/** Where a typed text may lead, the likeliest first. */
export function addressSuggestions(
  text: string,
  history: readonly BrowserHistoryEntry[],
  found: SearchSuggestions,
  now: number,
): AddressSuggestion[] {
  if (text.trim() === '') return []
  const input = typedInput(text)
  const pages = rankBrowserHistory(history, text, now)
  // Pages marked `isUnasked` may be listed but not put first, where Enter would open them.
  const wanted = history.filter(({ isUnasked }) => !isUnasked)
  const completing = rankBrowserHistory(wanted, text, now, 1).filter(({ url }) =>
    historyCompletesInput(url, text, typedInput),
  )
  // Proposals may lag behind the typing. Those for `doc` are ignored once the query is `docs`.
  const searches = input.kind === 'search' && found.query === input.query ? found.values : []
  const suggestions: AddressSuggestion[] = [
    ...completing.map(visited),
    input.kind === 'search'
      ? { kind: 'search', url: input.url, label: input.query, detail: t('browser.toolbar.searchSuggestion') }
      : { kind: 'url', url: input.url, label: text.trim(), detail: t('browser.toolbar.openSuggestion') },
    ...pages.map(visited),
    ...searches.map((label): AddressSuggestion => {
      return { kind: 'search', url: browserSearchURL(label), label, detail: '' }
    }),
  ]
  // A later entry of a Map replaces an earlier one, so filling it in reverse leaves the first
  // suggestion for each address. Duplicates go before the cut and take no place among the eight.
  const firstOfURL = new Map(suggestions.toReversed().map(suggestion => [suggestion.url, suggestion]))
  return suggestions
    .filter(suggestion => firstOfURL.get(suggestion.url) === suggestion)
    .slice(0, MOST_SUGGESTIONS)
}

function visited({ url, title }: RankedPage): AddressSuggestion {
  // A page without a title is labelled with its address.
  return { kind: 'history', url, label: title || url, detail: url }
}
