import { useMemo } from 'react'
import type { Agent } from '../../../domain/agents/agent'
import type { AgentNames } from '../../../domain/agents/agent-names'
import {
  agentNameKey,
  readAgentNames,
  rekeyAgentNames,
  renameAgentInNames,
} from '../../../domain/agents/agent-names'
import { agentSessionTitle, conversationTitleKey } from '../../../domain/agents/conversation-titles'
import { asOne } from '../../../domain/as-one'
import { agentsInSnapshot } from '../../../domain/workspaces/snapshot-lookups'
import { featureStore } from '../../model/state/feature-store'
import { keepInStorage } from '../../model/state/keep-in-storage'
import { shell } from '../../model/state/shell-store'
import {
  conversationTitles,
  followConversationTitles,
  useConversationTitle,
  useConversationTitles,
} from './history/conversation-titles'

const agentNames = featureStore<{ names: AgentNames }>(() => ({ names: {} }))

export function keepAgentNames(): () => void {
  const stopStoring = keepInStorage(agentNames, 'names', 'quilfen.agent-sidebar-names.v1', readAgentNames)
  const stopFollowing = shell.subscribe(
    state => state.snapshot,
    snapshot => {
      const agents = agentsInSnapshot(snapshot).map(({ agent }) => agent)
      agentNames.setState(({ names }) => ({ names: rekeyAgentNames(names, agents) }))
    },
  )
  return () => {
    stopStoring()
    stopFollowing()
  }
}

/** The user's name for the agent's conversation, else the agent's own. Null while it has neither. */
export function useAgentTitle(agent: Agent | null | undefined): string | null {
  return agentSessionTitle(useAgentName(agent), useConversationTitle(agent))
}

export type AgentTitles = (agent: Agent, workspaceId: string) => string | null

/** The same for a list of agents. It is another function whenever a title has changed. */
export function useAgentTitles(): AgentTitles {
  const names = agentNames.use(({ names }) => names)
  const titles = useConversationTitles()
  return useMemo(() => titlesFrom(names, titles), [names, titles])
}

/** The same outside components, as they are now. */
export function agentTitles(): AgentTitles {
  return titlesFrom(agentNames.getState().names, conversationTitles())
}

/** Calls the listener whenever `agentTitles` would give another title. */
export function followAgentTitles(listener: () => void): () => void {
  return asOne(agentNames.subscribe(listener), followConversationTitles(listener))
}

/** Calls the listener with the names of now, and again with every change. */
export function followAgentNames(listener: (names: AgentNames) => void): () => void {
  return agentNames.subscribe(({ names }) => names, listener, { fireImmediately: true })
}

function titlesFrom(names: AgentNames, titles: Readonly<Record<string, string>>): AgentTitles {
  return (agent, workspaceId) => {
    const title = titles[conversationTitleKey(workspaceId, agent.kind, agent.sessionId)]
    return agentSessionTitle(names[agentNameKey(agent)], title)
  }
}

/** What the user calls the agent's conversation, if anything. */
export function useAgentName(agent: Agent | null | undefined): string | undefined {
  return agentNames.use(({ names }) => (agent ? names[agentNameKey(agent)] : undefined))
}

/** An empty name gives the conversation its own title back. */
export function renameAgent(agent: Agent, name: string): void {
  agentNames.setState(({ names }) => ({
    names: renameAgentInNames(names, agentNameKey(agent), name),
  }))
}
