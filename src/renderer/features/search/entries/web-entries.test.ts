/*
 * Checks which web entries a query gives and in what order, by running them through the same
 * ranking and flattening as the unified search.
 */
import { expect, test } from 'vitest'
import { flattenSearch, rankSearch } from '../../../../domain/search/unified-search'
import { t } from '../../../../locales/i18n'
import { typedAddress, webEntries } from './web-entries'

const visits = ['https://site.org', 'https://site.org/news', 'https://news.org/site'].map(url => ({
  url,
  title: '',
  visitedAt: Date.now(),
}))
const ask = { agent: 'pi', notice: 'Ask Pi' } as const

/**
 * The typed address is passed on separately, since it has to stand first whatever its rank.
 */
function shown(query: string) {
  const entries = webEntries(t, query, ask, visits, ['news', 'news today', 'news site'])
  return flattenSearch(rankSearch(entries, query, undefined, typedAddress(entries))).map(({ id }) => id)
}

// The visit equal to the typed address is not listed again, nor is the suggestion "news" for the
// query "news". A lone surrogate must become the replacement character, as encodeURIComponent
// throws on it. The last query has a prefix that keeps it from the web.
test.each([
  ['site.org', ['web:url:https://site.org', 'web:history:https://site.org/news']],
  [
    'news',
    [
      'web:search:https://www.google.com/search?q=news',
      'ask',
      'web:history:https://news.org/site',
      'web:history:https://site.org/news',
      'web:suggestion:news today',
    ],
  ],
  [
    '?\ud800',
    [
      'web:search:https://www.google.com/search?q=%EF%BF%BD',
      'ask',
      'web:suggestion:news',
      'web:suggestion:news today',
      'web:suggestion:news site',
    ],
  ],
  ['#news', []],
])('"%s" finds of the web: %j', (query, ids) => {
  expect(shown(query)).toEqual(ids)
})
