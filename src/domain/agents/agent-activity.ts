import type { AgentState } from './agent'

/** What an agent's state means to its user. Agents that have ended mean nothing. */
export type AgentActivity = 'working' | 'caution' | 'done' | 'idle'

export type AgentTally = Readonly<Record<AgentActivity, number>>

/** What can no longer be seen to work may need the user. So may a state that only newer services know. */
export function agentActivity(state: AgentState): AgentActivity | undefined {
  switch (state) {
    case 'STARTING':
    case 'WORKING':
      return 'working'
    case 'COMPLETED_UNREAD':
      return 'done'
    case 'IDLE':
      return 'idle'
    case 'EXITED':
      return undefined
    default:
      return 'caution'
  }
}

export function tallyAgentStates(states: readonly AgentState[]): AgentTally {
  const tally = { working: 0, caution: 0, done: 0, idle: 0 }
  for (const state of states) {
    const activity = agentActivity(state)
    if (activity) tally[activity]++
  }
  return tally
}

/** The counts for a summary, in which idle agents do not appear. */
export function summarizeAgentActivity(agents: readonly { state: AgentState }[]) {
  const { working, caution: warning, done } = tallyAgentStates(agents.map(({ state }) => state))
  return { working, warning, done }
}

/** The key of the text that names a state. */
export function agentStatusLabelKey(state: AgentState) {
  return STATUS_LABEL_KEYS[agentActivity(state) ?? 'idle']
}

const STATUS_LABEL_KEYS = {
  working: 'agents.status.working',
  caution: 'agents.status.needsAttention',
  done: 'agents.status.completed',
  idle: 'agents.status.idle',
} as const satisfies Record<AgentActivity, string>
