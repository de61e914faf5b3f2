/*
 * Picks the icon of a search result: the mark of an agent if the entry has one, otherwise an icon
 * by the type of its action.
 */
import { Clock, Globe, Laptop, Search, Server, Settings, SquareTerminal } from 'lucide-react'
import { AgentKindIcon } from '../../kit/agents/agent-kind-icon'
import { FileIcon } from '../../kit/files/file-icon'
import { LOCAL_MACHINE_ID } from '../../model/state/selectors'
import type { SearchEntry } from './search-entry'

export function SearchResultIcon({ entry: { id, title, action, agentKind } }: { entry: SearchEntry }) {
  if (agentKind) return <AgentKindIcon kind={agentKind} compact={action.type !== 'focus-agent'} />
  switch (action.type) {
    case 'file':
      return <FileIcon name={title} />
    case 'focus-tab':
      return <SquareTerminal />
    case 'server':
      return action.id === LOCAL_MACHINE_ID ? <Laptop /> : <Server />
    case 'web':
      if (action.search) return <Search />
      // Visited pages and typed addresses have the same action, so only the id prefix given in
      // webEntries tells them apart.
      return id.startsWith('web:history:') ? <Clock /> : <Globe />
    // An ask entry without an agent ends up here too, which suits it, as it leads to where agents
    // are set up.
    default:
      return <Settings />
  }
}
