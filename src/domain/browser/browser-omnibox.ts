import { parseWebAddress } from '../web-address'
import type { BrowserHistoryEntry } from './browser-view'
import { browserSearchURL } from './search-engine'

/** What a text in the address bar leads to. */
export type BrowserInput = { kind: 'url'; url: string } | { kind: 'search'; query: string; url: string }

const LABEL = '[\\p{L}\\p{N}](?:[\\p{L}\\p{N}-]*[\\p{L}\\p{N}])?'
const REST = '(?::\\d{1,5})?(?:$|[/?#])'
const LOCAL_HOST = new RegExp(
  `^(?:(?:${LABEL}\\.)*localhost\\.?|127(?:\\.\\d{1,3}){3}|\\[::1\\])${REST}`,
  'iu',
)
const IPV4_HOST = new RegExp(`^\\d{1,3}(?:\\.\\d{1,3}){3}${REST}`)
const HOST_WITH_PORT = /^[a-z0-9](?:[a-z0-9-]*[a-z0-9])?:\d{1,5}(?:$|[/?#])/i
const DOMAIN = new RegExp(`^(?:${LABEL}\\.)+(\\p{L}{2,63})\\.?(?::\\d{1,5})?(?:[/?#]\\S*)?$`, 'u')

/** Endings that are no public ones, for the machines of a network and for trying things out. */
const OWN_DOMAIN = /^(?:example|home|internal|invalid|lan|local|localhost|test)$/i

/** A name such as "package.json" leads to no site, although it has the form of a host. */
export function resolveBrowserInput(
  entered: string,
  isTopLevelDomain: (name: string) => boolean = () => true,
): BrowserInput {
  const text = entered.trim()
  if (text === '' || /^about:blank$/i.test(text)) return { kind: 'url', url: 'about:blank' }
  if (text.startsWith('?')) return search(text.slice(1))
  if (/^https?:\/\/\S+$/i.test(text)) return { kind: 'url', url: text }
  if (/\s/.test(text)) return search(text)
  if ([LOCAL_HOST, IPV4_HOST, HOST_WITH_PORT].some(host => host.test(text))) {
    return { kind: 'url', url: `http://${text}` }
  }
  const [, domain = ''] = DOMAIN.exec(text) ?? []
  const isHost = OWN_DOMAIN.test(domain) || (domain !== '' && isTopLevelDomain(domain))
  return isHost ? { kind: 'url', url: `https://${text}` } : search(text)
}

function search(text: string): BrowserInput {
  const query = text.trim()
  return { kind: 'search', query, url: browserSearchURL(query) }
}

/** A visited page, with all its visits together. */
export interface RankedPage {
  url: string
  title: string
  visits: number
  lastVisitedAt: number
}

/** Whether a visited address goes on from what has been typed. A whole host never becomes another one by that. */
export function historyCompletesInput(
  url: string,
  input: string,
  resolve: (text: string) => BrowserInput = resolveBrowserInput,
): boolean {
  const typed = bareURL(input.trim())
  if (typed === '' || /\s/.test(typed) || !bareURL(url).startsWith(typed)) return false
  return resolve(typed).kind === 'search' || hostOf(url) === hostOf(typed)
}

function hostOf(url: string): string | undefined {
  return parseWebAddress(`https://${bareURL(url)}`)?.hostname
}

const DAY_MS = 86_400_000

/** The visited pages that have all the typed words, the likeliest first. */
export function rankBrowserHistory(
  history: readonly BrowserHistoryEntry[],
  input: string,
  now: number,
  limit = 5,
): RankedPage[] {
  const typed = input.trim().toLowerCase()
  if (typed === '') return []
  const words = typed.split(/\s+/)
  return visitedPages(history)
    .filter(({ url, title }) => {
      const text = `${bareURL(url)} ${title.toLowerCase()}`
      return words.every(word => text.includes(word))
    })
    .map(page => ({ page, score: scoreOf(page, typed, words[0]!, now) }))
    .sort((a, b) => b.score - a.score || b.page.lastVisitedAt - a.page.lastVisitedAt)
    .slice(0, limit)
    .map(({ page }) => page)
}

function visitedPages(history: readonly BrowserHistoryEntry[]): RankedPage[] {
  const pages = new Map<string, RankedPage>()
  for (const { url, title, visitedAt } of history) {
    const page = pages.get(url)
    if (!page) {
      pages.set(url, { url, title, visits: 1, lastVisitedAt: visitedAt })
      continue
    }
    page.visits += 1
    const isLater = visitedAt > page.lastVisitedAt
    if (title !== '' && (isLater || page.title === '')) page.title = title
    if (isLater) page.lastVisitedAt = visitedAt
  }
  return [...pages.values()]
}

function scoreOf(
  { url, visits, lastVisitedAt }: RankedPage,
  typed: string,
  word: string,
  now: number,
): number {
  const bare = bareURL(url)
  const days = Math.max(0, now - lastVisitedAt) / DAY_MS
  return (
    (bare.startsWith(typed) ? 100 : 0) +
    (bare.split(/[./?#=&-]/).some(part => part.startsWith(word)) ? 20 : 0) +
    Math.log2(visits + 1) * 10 -
    Math.min(days, 90) / 3
  )
}

function bareURL(url: string): string {
  return url
    .toLowerCase()
    .replace(/^https?:\/\//, '')
    .replace(/^www\./, '')
}
