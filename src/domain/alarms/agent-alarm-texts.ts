import type { Agent, AgentState } from '../agents/agent'
import { agentDisplayName } from '../agents/agent-catalog'
import type { AgentHistoryListing } from '../agents/agent-history'
import { compactAlarmBody } from './fit-alarm'

const KINDS_WITH_TITLES = ['codex', 'claude', 'agy']

export function agentAlarmTitleKey(state: AgentState) {
  if (state === 'FAILED') return 'agents.alarm.failed'
  return state === 'NEEDS_ACTION' ? 'agents.alarm.needsAttention' : 'agents.alarm.done'
}

/** The agent's name, and what its conversation is about where that can be found out. */
export async function agentAlarmBody(
  { kind, displayName, sessionId }: Pick<Agent, 'kind' | 'displayName' | 'sessionId'>,
  history: () => Promise<AgentHistoryListing>,
  fallbackName: string,
): Promise<string> {
  const name = agentDisplayName(kind, displayName) || fallbackName
  // A missing title never stops an alarm.
  const listing = sessionId && KINDS_WITH_TITLES.includes(kind) ? await history().catch(() => null) : null
  const title = listing?.entries.find(
    entry => entry.provider === kind && entry.sessionId === sessionId,
  )?.title
  return compactAlarmBody(title?.trim() ? `${name} · ${title}` : name)
}
