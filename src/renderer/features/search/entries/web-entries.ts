import { type LaunchAgent, launchAgentKind } from '../../../../domain/agents/launch-agents'
import { type BrowserInput, rankBrowserHistory } from '../../../../domain/browser/browser-omnibox'
import type { BrowserHistoryEntry } from '../../../../domain/browser/browser-view'
import { browserSearchURL } from '../../../../domain/browser/search-engine'
import { parseSearchQuery } from '../../../../domain/search/unified-search'
import { withoutLogin } from '../../../../domain/web-address'
import type { t } from '../../../../locales/i18n'
import { typedInput } from '../../browser/address/typed-input'
import type { SearchEntry } from '../search-entry'

const SEARCH_WEB_HISTORY_LIMIT = 3
const SEARCH_WEB_SUGGESTION_LIMIT = 3

/** Who can be asked. The notice tells whom, or why there is nobody. */
interface AskChoice {
  agent: LaunchAgent | null
  notice: string
}

/** What a query means to the web, null when it is not for it. */
export function webInput(query: string): BrowserInput | null {
  const { kind, text } = parseSearchQuery(query)
  return kind === null && text !== '' ? typedInput(text) : null
}

/** The typed address or search, an agent that can be asked instead, visited pages, and what others search for. */
export function webEntries(
  translate: typeof t,
  query: string,
  ask: AskChoice | null,
  visits: readonly BrowserHistoryEntry[],
  suggestions: readonly string[],
): SearchEntry[] {
  const input = webInput(query)
  if (!input) return []
  const { text } = parseSearchQuery(query)
  // Not all of them hold the typed text: a question mark that asks for a search is no part of what is searched for.
  const entry = (
    own: Pick<SearchEntry, 'id' | 'title' | 'subtitle' | 'action' | 'agentKind'>,
  ): SearchEntry => ({
    kind: 'web',
    keywords: [text],
    ...own,
  })
  const searchFor = (id: string, title: string): SearchEntry => {
    const url = browserSearchURL(title)
    const subtitle = translate('browser.toolbar.searchSuggestion')
    return entry({ id, title, subtitle, action: { type: 'web', url, search: true } })
  }
  const open = (id: string, title: string, url: string): SearchEntry =>
    entry({ id, title, subtitle: withoutLogin(url), action: { type: 'web', url, search: false } })

  const pages = rankBrowserHistory(visits, text, Date.now())
    .filter(({ url }) => url !== input.url)
    .slice(0, SEARCH_WEB_HISTORY_LIMIT)
    .map(({ url, title }) => open(`web:history:${url}`, title || url, url))
  if (input.kind === 'url') return [open(`web:url:${input.url}`, text, input.url), ...pages]
  const { query: prompt } = input
  return [
    searchFor(`web:search:${input.url}`, prompt),
    ...(ask ? [entry({ id: 'ask', title: prompt, subtitle: ask.notice, ...askingOf(ask, prompt) })] : []),
    ...pages,
    ...suggestions
      .filter(suggestion => suggestion !== prompt)
      .slice(0, SEARCH_WEB_SUGGESTION_LIMIT)
      .map(suggestion => searchFor(`web:suggestion:${suggestion}`, suggestion)),
  ]
}

function askingOf({ agent }: AskChoice, prompt: string): Pick<SearchEntry, 'action' | 'agentKind'> {
  const agentKind = agent ? launchAgentKind(agent) : undefined
  return { agentKind, action: { type: 'ask', agent, prompt } }
}

/** An address that was typed stands above everything else. */
export function typedAddress(entries: readonly SearchEntry[]): SearchEntry | null {
  return entries.find(({ id }) => id.startsWith('web:url:')) ?? null
}
