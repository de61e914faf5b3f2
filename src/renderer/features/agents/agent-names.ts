import type { Agent } from '../../../domain/agents/agent'
import { agentNameKey, readAgentNames, renameAgentInNames } from '../../../domain/agents/agent-names'
import { keepInStorage } from '../../model/state/keep-in-storage'
import type { ShellState } from '../../model/state/shell-state'
import { shell } from '../../model/state/shell-store'

export function keepAgentNames(): () => void {
  return keepInStorage('agentSidebarNames', 'quilfen.agent-sidebar-names.v1', readAgentNames)
}

/** What the user calls the agent's conversation, if anything. */
export function agentName({ agentSidebarNames }: ShellState, agent: Agent): string | undefined {
  return agentSidebarNames[agentNameKey(agent)]
}

/** An empty name gives the conversation its own title back. */
export function renameAgent(agent: Agent, name: string): void {
  shell.setState(({ agentSidebarNames }) => ({
    agentSidebarNames: renameAgentInNames(agentSidebarNames, agentNameKey(agent), name),
  }))
}
