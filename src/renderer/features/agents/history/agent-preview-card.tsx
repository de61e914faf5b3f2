/*
 * Draws a hover card with the last words of a conversation, either for an agent that is running or
 * for one from the history. A history target brings its entry along, while a live agent's entry is
 * looked up in the workspace's cached listing by provider and session id. Both ways end in the
 * same card frame, which takes the status, the time and the branch from whatever entry there is.
 * The entry has three states that the parts must keep apart: undefined while loading, null when
 * nothing was found, and the entry itself.
 */
import { GitBranch } from 'lucide-react'
import { type ReactNode, useEffect, useState } from 'react'
import type { Agent } from '../../../../domain/agents/agent'
import { agentStatusLabelKey } from '../../../../domain/agents/agent-activity'
import { agentDisplayName } from '../../../../domain/agents/agent-catalog'
import type { AgentHistoryEntry } from '../../../../domain/agents/agent-history'
import type { Workspace } from '../../../../domain/workspaces/snapshot'
import { workspaceName } from '../../../../domain/workspaces/workspace-name'
import { AgentKindIcon } from '../../../kit/agents/agent-kind-icon'
import { inSentence } from '../../../kit/localization/in-sentence'
import { useTranslator } from '../../../kit/localization/use-translator'
import { HoverCard } from '../../../kit/popups/hover-card'
import { listAgentHistoryCached } from './agent-history'
import { AGENT_TITLE_HISTORY_LIMIT } from './conversation-titles'
import { relativeTimeAgo } from './relative-time-ago'
import './agent-preview-card.css'

interface LiveAgent {
  source: 'live'
  anchor: HTMLElement
  agent: Agent
  workspace: Workspace
  tabName: string
}

interface PastConversation {
  source: 'history'
  anchor: HTMLElement
  entry: AgentHistoryEntry
  status: string
}

/** The last words of a conversation, beside its row: right of the rail, left of the sidebar. */
export function AgentPreviewCard(target: LiveAgent | PastConversation) {
  // The `source` field tells the two shapes apart. The live case is a component of its own because
  // it needs hooks, which mustn't be called on only one branch here.
  if (target.source === 'live') return <LiveAgentCard {...target} />
  const { anchor, entry, status } = target
  return (
    <Card anchor={anchor} side="left" kind={entry.provider} status={status} entry={entry}>
      <LastWords entry={entry} />
    </Card>
  )
}

/**
 * Without a session id there is nothing to look up and the entry stays undefined, so that case is
 * tested before the loading note; otherwise the card would say it is loading for good.
 */
function LiveAgentCard({ anchor, agent, workspace, tabName }: LiveAgent) {
  const { t } = useTranslator()
  const entry = useEntry(workspace.id, agent)

  return (
    <Card
      anchor={anchor}
      side="right"
      kind={agent.kind}
      reportedName={agent.displayName}
      status={inSentence(t(agentStatusLabelKey(agent.state)))}
      entry={entry}
      tabName={tabName}
    >
      {!agent.sessionId ? (
        <>
          <strong>{workspaceName(workspace)}</strong>
          <p className="hover-card-note">{t('agents.preview.unavailable')}</p>
        </>
      ) : entry === undefined ? (
        <p className="hover-card-note">{t('agents.preview.loading')}</p>
      ) : (
        <LastWords entry={entry} />
      )}
    </Card>
  )
}

/** Undefined while it is read, and null when there is none. */
function useEntry(workspaceId: string, { kind, sessionId }: Agent): AgentHistoryEntry | null | undefined {
  const [entry, setEntry] = useState<AgentHistoryEntry | null>()
  useEffect(() => {
    // An agent may not have a session id yet. The effect runs again when it gets one, since
    // `sessionId` is among the dependencies.
    if (!sessionId) return undefined
    let isWanted = true
    // Only the listing's first 100 conversations are searched. One beyond them gives null, just as
    // a failed read does, and the card then shows the note for a missing reply.
    void listAgentHistoryCached(workspaceId, AGENT_TITLE_HISTORY_LIMIT, 'workspace', '')
      .then(({ entries }) => entries.find(found => found.provider === kind && found.sessionId === sessionId))
      .catch(() => null)
      .then(found => isWanted && setEntry(found ?? null))
    // A late answer for a former agent, or for a card that has closed, mustn't replace the entry
    // of the present one.
    return () => {
      isWanted = false
    }
  }, [workspaceId, kind, sessionId])
  return entry
}

interface CardProps {
  anchor: HTMLElement
  side: 'left' | 'right'
  kind: string
  reportedName?: string
  status: string
  /**
   * Null and undefined look alike in the frame: no time beside the status, and a dash for the
   * branch.
   */
  entry: AgentHistoryEntry | null | undefined
  tabName?: string
  children: ReactNode
}

function Card({ anchor, side, kind, reportedName, status, entry, tabName, children }: CardProps) {
  const { t } = useTranslator()
  // Empty parts are dropped before joining, so the dot stands only between two texts and never
  // trails a lone status.
  const statusAndTime = [status, relativeTimeAgo(entry?.lastActiveAt ?? '')].filter(Boolean).join(' · ')

  return (
    <HoverCard className="agent-preview-card" anchor={anchor} side={side}>
      <header className="hover-card-line">
        <AgentKindIcon kind={kind} />
        <span>{agentDisplayName(kind, reportedName) || t('agents.fallbackName')}</span>
        <small>{statusAndTime}</small>
      </header>
      <div className="agent-preview-body">{children}</div>
      <footer className="hover-card-line">
        <GitBranch />
        <span>{entry?.worktreeBranch || '—'}</span>
        {tabName && <small>{tabName}</small>}
      </footer>
    </HoverCard>
  )
}

/**
 * Title and prompt are left out when empty, but a missing reply is always said, so the body isn't
 * blank even for a null entry.
 */
function LastWords({ entry }: { entry: AgentHistoryEntry | null }) {
  const { t } = useTranslator()
  return (
    <>
      {entry?.title && <strong>{entry.title}</strong>}
      {entry?.lastPrompt && <p className="agent-preview-prompt">{entry.lastPrompt}</p>}
      {entry?.lastMessage ? (
        <p className="agent-preview-reply">{entry.lastMessage}</p>
      ) : (
        <p className="hover-card-note">{t('agents.preview.noReply')}</p>
      )}
    </>
  )
}
