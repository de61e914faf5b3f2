import { type LaunchAgent, launchAgentKind } from '../../../../domain/agents/launch-agents'
import { resolveBrowserInput } from '../../../../domain/browser/browser-omnibox'
import { parseSearchQuery } from '../../../../domain/search/unified-search'
import { t } from '../../../../locales/i18n'
import type { SearchEntry } from '../search-entry'

/** Who can be asked. The notice tells whom, or why there is nobody. */
export interface AskChoice {
  agent: LaunchAgent | null
  notice: string
}

/** What a query means to the web: an address, or a search that an agent can be asked instead. */
export function webEntries(query: string, ask: AskChoice | null): SearchEntry[] {
  const { kind, text } = parseSearchQuery(query)
  if (kind !== null || text === '') return []
  const input = resolveBrowserInput(text)
  // A question mark that asks for a search is not part of what is searched for.
  const shared = { kind: 'web', keywords: [text] } as const
  if (input.kind === 'url') {
    const { url } = input
    const action = { type: 'web', url, search: false } as const
    return [{ ...shared, id: `web:url:${url}`, title: text, subtitle: url, action }]
  }
  const { query: prompt, url } = input
  const search: SearchEntry = {
    ...shared,
    id: `web:search:${url}`,
    title: prompt,
    subtitle: t('browser.toolbar.searchSuggestion'),
    action: { type: 'web', url, search: true },
  }
  if (!ask) return [search]
  const { agent, notice } = ask
  const question: SearchEntry = {
    ...shared,
    id: 'ask',
    title: prompt,
    subtitle: notice,
    agentKind: agent ? launchAgentKind(agent) : undefined,
    action: { type: 'ask', agent, prompt },
  }
  return [search, question]
}

/** An address that was typed stands above everything else. */
export function typedAddress(entries: readonly SearchEntry[]): SearchEntry | null {
  return entries.find(({ action }) => action.type === 'web' && !action.search) ?? null
}
