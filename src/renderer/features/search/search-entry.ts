import type { AgentHistoryEntry } from '../../../domain/agents/agent-history'
import type { LaunchAgent } from '../../../domain/agents/launch-agents'
import type { SearchItem } from '../../../domain/search/unified-search'
import type { SettingsTarget } from '../../../domain/settings/settings-index'
import type { AgentManagementTab } from '../../../domain/settings/settings-pages'
import type { AppCommand } from '../../../domain/shortcuts/command-registry'

/** What choosing a result does. */
export type SearchAction =
  | { type: 'focus-agent'; workspaceId: string; tabId: string; paneId: string }
  | { type: 'focus-tab'; workspaceId: string; tabId: string }
  | { type: 'history'; entry: AgentHistoryEntry }
  | { type: 'file'; path: string; workspaceId: string | null }
  | { type: 'command'; command: AppCommand }
  | ({ type: 'settings' } & SettingsTarget)
  | { type: 'agents'; tab: AgentManagementTab }
  /** The address may be that of a search's results. */
  | { type: 'web'; url: string; search: boolean }
  /** Without an agent it leads to where agents are set up. */
  | { type: 'ask'; agent: LaunchAgent | null; prompt: string }
  | { type: 'server'; id: string }

export interface SearchEntry extends SearchItem<SearchAction> {
  /** Whose mark it carries. */
  agentKind?: string
}
