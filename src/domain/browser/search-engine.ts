const SEARCH_URL = 'https://www.google.com/search?q='
const SUGGESTIONS_URL = 'https://suggestqueries.google.com/complete/search'

/** Where the web search engine answers a query. */
export function browserSearchURL(query: string): string {
  return SEARCH_URL + encodeURIComponent(query.trim().toWellFormed())
}

export function searchSuggestionsURL(query: string, language: string): string {
  return `${SUGGESTIONS_URL}?client=firefox&ie=utf-8&oe=utf-8&hl=${encodeURIComponent(language)}&q=${encodeURIComponent(query.toWellFormed())}`
}

/** The engine answers with the query and a list of suggestions. */
export function parseSearchSuggestions(body: unknown, limit = 6): string[] {
  const suggestions = Array.isArray(body) ? body[1] : undefined
  if (!Array.isArray(suggestions)) return []
  const texts = suggestions.filter(text => typeof text === 'string' && text.trim() !== '')
  return [...new Set(texts as string[])].slice(0, limit)
}
