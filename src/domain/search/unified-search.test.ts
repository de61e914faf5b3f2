/*
 * Pins down the search from the inside out: how a query is split into kind and text, how one word
 * and then a whole item is scored, and how scored items are ranked and grouped. The scores are
 * exact because ranking compares them first, before locality, recency and place.
 */
import { expect, test } from 'vitest'
import {
  flattenSearch,
  itemScore,
  parseSearchQuery,
  rankSearch,
  type SearchItem,
  type SearchKind,
  termScore,
} from './unified-search'

test.each([
  ['>split', 'command', 'split'],
  ['@ x ', 'session', 'x'],
  ['#', 'history', ''],
  ['/src', 'file', 'src'],
  [' /src', null, '/src'],
  ['  new tab ', null, 'new tab'],
])('the query "%s" asks for %s and "%s"', (query, kind, text) => {
  expect(parseSearchQuery(query)).toEqual({ kind, text })
})

// Scattered letters score 30 less the characters between them, and fail once those outnumber the
// term's length: "nwt" skips 2 in "New tab" and gets 28, "sid" skips 4 in "Split down" and gets
// null. Only the first occurrence counts, so "ab" in "cab ab" stays at 60.
test.each([
  ['', 'Settings', 0],
  ['set', 'Settings', 100],
  ['tab', 'New tab', 80],
  ['doc', 'refresh-document', 80],
  ['ings', 'Settings', 60],
  ['ab', 'cab ab', 60],
  ['nwt', 'New tab', 28],
  ['sid', 'Split down', null],
  ['SET', 'settings', 100],
  ['cafe', 'café', null],
  ['über', 'U\u0308ber.md', 100],
  ["d'acc", 'Page d’accueil', 80],
  ['🎉a', 'the 🎉 party', 28],
])('"%s" in "%s" scores %s', (term, text, score) => {
  expect(termScore(term, text)).toBe(score)
})

// An item's score is the mean over the words: 100 for "new" and 80 for "tab" give 90. A keyword
// counts 0.7 of its score.
test.each([
  ['new tab', 'New tab', [], 90],
  ['tab new', 'New tab', [], 90],
  ['dark', 'Appearance', ['dark mode'], 70],
  ['new dark', 'New tab', ['light'], null],
  ['drk', 'Appearance', ['dark'], null],
  // All the letters are there, but with more between them than a title's score allows.
  [`${'a'.repeat(40)}b`, `${'a'.repeat(40)}${'-'.repeat(35)}b`, [], null],
])('"%s" scores the title "%s" with the keywords %j as %s', (text, title, keywords, score) => {
  expect(itemScore(text, { id: '', kind: 'command', title, keywords, action: null })).toBe(score)
})

const item = (kind: SearchKind, title: string, more: Partial<SearchItem> = {}): SearchItem => ({
  id: title,
  kind,
  title,
  action: null,
  ...more,
})
const idsOf = (items: readonly SearchItem[]) => items.map(({ id }) => id)

test('the best results come first: by score, then those of the workspace, then the newest, then as given', () => {
  const items = [
    item('session', 'old tab', { recency: 1 }),
    item('session', 'new tab', { recency: 2 }),
    item('session', 'same tab', { recency: 2 }),
    item('session', 'own tab', { local: true }),
    item('file', 'table'),
    item('web', 'a tab'),
    item('web', 'tab'),
  ]
  // "table" scores 100 and leaves the file group empty, so that group vanishes. The web's "tab"
  // scores 100 too, but can't be the top and stays behind "a tab".
  const { top, groups } = rankSearch(items, 'tab')
  expect(top?.id).toBe('table')
  expect(groups.map(({ kind }) => kind)).toEqual(['session', 'web'])
  expect(idsOf(flattenSearch({ top, groups }))).toEqual([
    ...['table', 'own tab', 'new tab', 'same tab', 'old tab'],
    ...['a tab', 'tab'],
  ])
})

test('a prefix leaves one kind, with more of it and nothing above it', () => {
  const items = [
    ...Array.from({ length: 30 }, (_, index) => item('command', `split ${index}`)),
    item('session', 'split'),
  ]
  const sizes = (query: string) => {
    const { top, groups } = rankSearch(items, query)
    return [top?.id, ...groups.map(({ items }) => items.length)]
  }
  // The command group takes six before the top is removed, so five remain.
  expect(sizes('split')).toEqual(['split 0', 1, 5])
  expect(sizes('split 2')).toEqual(['split 2', 5])
  expect(sizes('')).toEqual([undefined, 1, 5])
  expect(sizes('>')).toEqual([undefined, 20])
  expect(sizes('>split')).toEqual([undefined, 20])
})

test('only a pinned result of the web stands at the top, and only when it was found', () => {
  const address = item('web', 'site.org')
  const items = [item('session', 'site.org'), address, item('web', 'site.org news')]
  expect(rankSearch(items, 'site', 5, address)).toMatchObject({
    top: address,
    groups: [{ kind: 'session' }, { items: [{ id: 'site.org news' }] }],
  })
  // The pinned item is recognised by identity, so an equal copy doesn't count as found.
  expect(rankSearch(items, 'site', 5, { ...address }).top?.kind).toBe('session')
  expect(rankSearch([address], 'site').top).toBeNull()
  expect(rankSearch(items, 'news', 5, address).top).toBeNull()
})
