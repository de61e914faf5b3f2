import { comparableText } from '../comparable-text'

/** The kinds of results, in the order in which their groups are shown. */
export const SEARCH_KINDS = ['session', 'server', 'history', 'file', 'command', 'web'] as const

export type SearchKind = (typeof SEARCH_KINDS)[number]

/** As a query's first character, each narrows the search down to one kind. */
export const SEARCH_PREFIXES = [
  { prefix: '>', kind: 'command' },
  { prefix: '@', kind: 'session' },
  { prefix: '#', kind: 'history' },
  { prefix: '/', kind: 'file' },
] as const satisfies readonly { prefix: string; kind: SearchKind }[]

/** The most results that a group shows, unless a prefix leaves it alone in the list. */
const SEARCH_GROUP_LIMIT = 5
const LONE_GROUP_FACTOR = 4

/** Something that can be found. What choosing it does is up to the caller. */
export interface SearchItem<Action = unknown> {
  id: string
  kind: SearchKind
  /** Letters that stand apart find it, too. */
  title: string
  /** Is shown, but finds nothing. */
  subtitle?: string
  keywords?: readonly string[]
  /** Belongs to what the window shows now. */
  local?: boolean
  /** The larger, the more recent. */
  recency?: number
  action: Action
}

export interface SearchResults<Item> {
  top: Item | null
  groups: { kind: SearchKind; items: Item[] }[]
}

export interface SearchQuery {
  kind: SearchKind | null
  text: string
}

export function parseSearchQuery(query: string): SearchQuery {
  const kind = SEARCH_PREFIXES.find(({ prefix }) => query.startsWith(prefix))?.kind ?? null
  return { kind, text: (kind ? query.slice(1) : query).trim() }
}

/**
 * The best results of each kind, and the best of all. Results of the web keep the order in which they were given and
 * are never the best, unless the caller pins one of them.
 */
export function rankSearch<Item extends SearchItem>(
  items: readonly Item[],
  query: string,
  groupLimit = SEARCH_GROUP_LIMIT,
  pinnedTop: Item | null = null,
): SearchResults<Item> {
  const { kind: wantedKind, text } = parseSearchQuery(query)
  const ranking = new Map<SearchKind, Ranked<Item>[]>(SEARCH_KINDS.map(kind => [kind, []]))
  items.forEach((item, place) => {
    const isWanted = wantedKind === null || item.kind === wantedKind
    const score = isWanted ? itemScore(text, item) : null
    if (score !== null) ranking.get(item.kind)!.push({ item, score, place })
  })
  const bests: Ranked<Item>[] = []
  for (const [kind, found] of ranking) if (kind !== 'web') bests.push(...found.sort(bestFirst).slice(0, 1))

  const isPinnedFound =
    pinnedTop !== null && ranking.get(pinnedTop.kind)!.some(({ item }) => item === pinnedTop)
  const best = isPinnedFound ? pinnedTop : (bests.sort(bestFirst)[0]?.item ?? null)
  const top = text === '' || wantedKind !== null ? null : best
  const limit = wantedKind === null ? groupLimit : groupLimit * LONE_GROUP_FACTOR
  const groups = SEARCH_KINDS.map(kind => {
    const first = ranking.get(kind)!.slice(0, limit + 1)
    const shown = first.map(({ item }) => item).filter(item => item !== top)
    return { kind, items: shown.slice(0, limit) }
  })
  return { top, groups: groups.filter(group => group.items.length > 0) }
}

/** The results as the arrow keys go through them. */
export function flattenSearch<Item>({ top, groups }: SearchResults<Item>): Item[] {
  return [...(top === null ? [] : [top]), ...groups.flatMap(({ items }) => items)]
}

interface Ranked<Item> {
  item: Item
  score: number
  /** Among all that were given. */
  place: number
}

function bestFirst(one: Ranked<SearchItem>, other: Ranked<SearchItem>): number {
  return (
    other.score - one.score ||
    Number(other.item.local ?? false) - Number(one.item.local ?? false) ||
    (other.item.recency ?? 0) - (one.item.recency ?? 0) ||
    one.place - other.place
  )
}

const KEYWORD_WEIGHT = 0.7

/** How well an item fits, or null when one of the text's words finds nothing in it. */
export function itemScore(text: string, { title, keywords = [] }: SearchItem): number | null {
  const terms = text.split(/\s+/).filter(Boolean)
  let sum = 0
  for (const term of terms) {
    let best = termScore(term, title) ?? -1
    for (const keyword of keywords) {
      best = Math.max(best, KEYWORD_WEIGHT * (termScore(term, keyword, false) ?? -1))
    }
    if (best < 0) return null
    sum += best
  }
  return terms.length === 0 ? 0 : sum / terms.length
}

const WORD_SEPARATOR = /[\s\-_./:·]/

/** How well a word fits a text, or null. `scattered` also takes its letters with little between them. */
export function termScore(term: string, text: string, scattered = true): number | null {
  const wanted = comparableText(term)
  const searched = comparableText(text)
  if (wanted === '') return 0
  const at = searched.indexOf(wanted)
  if (at === 0) return 100
  if (at > 0) return WORD_SEPARATOR.test(searched[at - 1]!) ? 80 : 60
  return scattered ? scatteredScore(wanted, searched) : null
}

function scatteredScore(term: string, text: string): number | null {
  let gaps = 0
  let end = 0
  for (const letter of term) {
    const at = text.indexOf(letter, end)
    if (at < 0) return null
    if (end > 0) gaps += at - end
    end = at + letter.length
  }
  return gaps <= term.length ? 30 - gaps : null
}
