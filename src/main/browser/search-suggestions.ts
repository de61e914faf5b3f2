/*
 * Asks the search engine for suggestions to what is being typed, and turns every failure into an
 * empty list, so callers need no error handling of their own.
 */
import { parseSearchSuggestions, searchSuggestionsURL } from '../../domain/browser/search-engine'
import { parseJson } from '../../domain/parse-json'
import { i18n } from '../../locales/i18n'

const LONGEST_QUERY = 200
const LIMIT_MS = 2000

/** Suggestions are welcome and never needed: without an answer there are none. */
export async function fetchSearchSuggestions(
  query: unknown,
  fetch: (url: string, limitMs: number) => Promise<Uint8Array>,
): Promise<string[]> {
  // The length counts untrimmed, so spaces around a query use up the limit too.
  if (typeof query !== 'string' || query.trim() === '' || query.length > LONGEST_QUERY) return []
  try {
    const body = await fetch(searchSuggestionsURL(query, i18n.language), LIMIT_MS)
    return parseSearchSuggestions(parseJson(Buffer.from(body).toString()))
  } catch {
    return []
  }
}
