import type { Agent, AgentState } from './agent'

const STALE_AFTER_MS = 24 * 60 * 60 * 1000

export function isAgentPresent(state: AgentState): boolean {
  return state !== 'EXITED'
}

export function isAgentBusyState(state: AgentState): boolean {
  return state === 'STARTING' || state === 'WORKING'
}

/** Whether it surely waits for a prompt, whatever has become of its last turn. */
export function isAgentAtPrompt(state: AgentState): boolean {
  return state === 'IDLE' || state === 'COMPLETED_UNREAD' || state === 'FAILED'
}

/** Whether an agent has had nothing to do for a day. */
export function isStaleIdleAgent({ state, observedAtUnixMs }: Agent, now: number): boolean {
  const observedAt = Number(observedAtUnixMs)
  return state === 'IDLE' && observedAt > 0 && now - observedAt >= STALE_AFTER_MS
}
