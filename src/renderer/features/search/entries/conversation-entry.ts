/*
 * Turns one conversation of the agent history into a search entry, with its last texts as keywords
 * so that it can be found by what was said.
 */
import { agentDisplayName } from '../../../../domain/agents/agent-catalog'
import type { AgentHistoryEntry } from '../../../../domain/agents/agent-history'
import type { Workspace } from '../../../../domain/workspaces/snapshot'
import { workspaceName } from '../../../../domain/workspaces/workspace-name'
import type { t } from '../../../../locales/i18n'
import { conversationId } from '../../agents/history/history-store'
import { relativeTimeAgo } from '../../agents/history/relative-time-ago'
import type { SearchEntry } from '../search-entry'

export function conversationEntry(
  translate: typeof t,
  entry: AgentHistoryEntry,
  workspace: Workspace | undefined,
  isCurrent: boolean,
): SearchEntry {
  const { provider, title, lastPrompt, lastMessage, worktreeBranch, lastActiveAt } = entry
  const workspaceLabel = workspace ? workspaceName(workspace) : ''
  // Parts may be empty, as when the workspace is unknown, and are filtered out below so that no
  // stray separators show.
  const subtitle = [agentDisplayName(provider), workspaceLabel, worktreeBranch, relativeTimeAgo(lastActiveAt)]
  // A date that cannot be parsed gives NaN, which would upset any comparison by recency, so it
  // becomes 0, the oldest. The entry itself goes along in the action for resuming.
  return {
    id: `history:${conversationId(entry)}`,
    kind: 'history',
    title: title || translate('shell.search.untitledConversation'),
    subtitle: subtitle.filter(Boolean).join(' · '),
    keywords: [lastPrompt, lastMessage, worktreeBranch, workspaceLabel].filter(Boolean),
    recency: Date.parse(lastActiveAt) || 0,
    local: isCurrent,
    agentKind: provider,
    action: { type: 'history', entry },
  }
}
