/*
 * Gathers conversations from the agent history for the search: past ones as entries, running ones
 * as texts by which their sessions can be found. Once connected, it asks for the history of each
 * workspace separately and merges a listing as soon as it arrives, so the result grows step by
 * step. What was read stays when the connection is lost.
 */
import { useEffect, useState } from 'react'
import type { AgentHistoryEntry } from '../../../domain/agents/agent-history'
import { shell, useShell } from '../../model/state/shell-store'
import { listAgentHistoryCached } from '../agents/history/agent-history'
import { conversationId } from '../agents/history/history-store'
import type { LiveTexts } from './entries/session-entries'

const SEARCH_HISTORY_LIMIT = 40

interface Conversations {
  /** The conversations that no pane has open. */
  past: ReadonlyMap<string, AgentHistoryEntry>
  liveTexts: LiveTexts
}

/** The latest conversations of every workspace, as the machine tells them. One that it cannot tell is left out. */
export function useConversations(): Conversations {
  const isConnected = useShell(({ connectionState }) => connectionState === 'connected')
  const [conversations, setConversations] = useState<Conversations>({ past: new Map(), liveTexts: new Map() })

  useEffect(() => {
    if (!isConnected) return
    let isWanted = true
    const read = async (workspaceId: string) => {
      const { entries } = await listAgentHistoryCached(workspaceId, SEARCH_HISTORY_LIMIT, 'workspace', '')
      // Listings arrive in no fixed order, so each is merged into the latest state rather than
      // into the one this effect began with.
      if (isWanted) setConversations(known => withListing(known, workspaceId, entries))
    }
    // The workspaces are those known at the time of connecting. A failed read does not hold up the
    // others.
    for (const id of workspaceIds()) read(id).catch(() => {})
    return () => {
      isWanted = false
    }
  }, [isConnected])
  return conversations
}

/** The shown workspace's first. */
function workspaceIds(): string[] {
  const { snapshot, selectedWorkspaceId } = shell.getState()
  const ids = snapshot?.workspaces.map(({ id }) => id) ?? []
  // Comparing the shown workspace with another gives -1, which puts it first; the rest keep their
  // order. The sort works on the new array from map, not on the snapshot.
  return ids.sort((one, other) => Number(other === selectedWorkspaceId) - Number(one === selectedWorkspaceId))
}

function withListing(
  { past, liveTexts }: Conversations,
  workspaceId: string,
  entries: readonly AgentHistoryEntry[],
): Conversations {
  const isLive = ({ current }: AgentHistoryEntry) => current
  // The first listing that tells of a past conversation wins over later ones. An entry without a
  // workspace gets the one that was asked.
  const added = entries
    .filter(entry => !isLive(entry) && !past.has(conversationId(entry)))
    .map(
      entry => [conversationId(entry), { ...entry, workspaceId: entry.workspaceId || workspaceId }] as const,
    )
  const live = entries
    .filter(isLive)
    .map(entry => [conversationId(entry), [entry.lastPrompt, entry.lastMessage].filter(Boolean)] as const)
  return { past: new Map([...past, ...added]), liveTexts: new Map([...liveTexts, ...live]) }
}
