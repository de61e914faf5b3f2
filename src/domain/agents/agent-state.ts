import type { AgentState } from './agent'

export function isAgentPresent(state: AgentState): boolean {
  return state !== 'EXITED'
}
