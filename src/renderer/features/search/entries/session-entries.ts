/*
 * Makes the search entries for one open tab. A tab with live agents gives one entry per agent,
 * each leading to its pane, and otherwise a single entry leads to the tab. Both share the
 * workspace label, the tab title and the ids worked out first.
 */
import type { Agent } from '../../../../domain/agents/agent'
import { agentDisplayName } from '../../../../domain/agents/agent-catalog'
import type { SessionTab, Workspace } from '../../../../domain/workspaces/snapshot'
import { liveAgentsOfTabs } from '../../../../domain/workspaces/snapshot-lookups'
import { workspaceName } from '../../../../domain/workspaces/workspace-name'
import type { t } from '../../../../locales/i18n'
import type { AgentTitles } from '../../agents/agent-names'
import type { SearchEntry } from '../search-entry'

/** What was said last in each conversation that is open in a pane, by its kind and id. */
export type LiveTexts = ReadonlyMap<string, readonly string[]>

/** The live agents of a tab, or without any the tab itself. */
export function sessionSearchItems(
  translate: typeof t,
  workspace: Workspace,
  tab: SessionTab,
  isCurrent: boolean,
  agentTitle: AgentTitles,
  liveTexts: LiveTexts,
): SearchEntry[] {
  const workspaceLabel = workspaceName(workspace)
  // An empty custom name counts as none, so the tab's own name is used, and after that a
  // translated fallback.
  const tabTitle = tab.customName || tab.name || translate('agents.fallbackTitle.terminal')
  const ids = { workspaceId: workspace.id, tabId: tab.id }
  // The id comes from the pane, so it stays the same when the agent's title changes. The live
  // texts are looked up by kind and session id joined with a colon, and whoever fills the map must
  // build its keys the same way. A time that is missing or no number becomes 0.
  const agentEntry = (agent: Agent): SearchEntry => {
    const { kind, sessionId, paneId } = agent
    const name = agentDisplayName(kind, agent.displayName)
    return {
      id: `agent:${paneId}`,
      kind: 'session',
      title: agentTitle(agent, workspace.id) ?? name,
      subtitle: `${name} · ${workspaceLabel} › ${tabTitle}`,
      keywords: [...(liveTexts.get(`${kind}:${sessionId}`) ?? []), workspaceLabel, tabTitle, kind],
      recency: Number(agent.observedAtUnixMs) || 0,
      local: isCurrent,
      agentKind: kind,
      action: { type: 'focus-agent', ...ids, paneId },
    }
  }
  const agents = liveAgentsOfTabs([tab])
  // The tab gets no entry of its own here; it is still found through its agents, whose keywords
  // hold its title.
  if (agents.length > 0) return agents.map(({ agent }) => agentEntry(agent))
  return [
    {
      id: `tab:${tab.id}`,
      kind: 'session',
      title: tabTitle,
      subtitle: translate('shell.search.terminalSubtitle', { workspace: workspaceLabel }),
      keywords: [workspaceLabel, workspace.rootPath],
      local: isCurrent,
      action: { type: 'focus-tab', ...ids },
    },
  ]
}
