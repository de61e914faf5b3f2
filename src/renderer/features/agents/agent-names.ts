import type { Agent } from '../../../domain/agents/agent'
import type { AgentNames } from '../../../domain/agents/agent-names'
import { agentNameKey, readAgentNames, renameAgentInNames } from '../../../domain/agents/agent-names'
import { featureStore } from '../../model/state/feature-store'
import { keepInStorage } from '../../model/state/keep-in-storage'

const agentNames = featureStore<{ names: AgentNames }>(() => ({ names: {} }))

export function keepAgentNames(): () => void {
  return keepInStorage(agentNames, 'names', 'quilfen.agent-sidebar-names.v1', readAgentNames)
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
