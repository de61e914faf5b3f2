import { AGENT_STATES, type Agent, type AgentState } from '../../domain/agents/agent'
import { agentDisplayName } from '../../domain/agents/agent-catalog'
import { isPlainRecord } from '../../domain/plain-record'
import { numberValue, stringValue } from '../state/value-readers'

/** One run of an agent in a pane. It is stored with the pane, and so outlives the service. */
export interface AgentRecord {
  readonly id: string
  readonly kind: string
  readonly folder: string
  state: AgentState
  sessionId: string
  /** When the state last changed. */
  observedAt: number
  /** The signal that led to the state. Heard again, it must not undo that somebody has seen a completion. */
  signal: string
  /** The last word on its work from Claude Code's process file. */
  processStatus: string
  /** When the last work began; 0 before any. */
  workedAt: number
  /** Something that nobody has sent stands in its prompt, or may. */
  hasDraft: boolean
  /** Its question takes a text for an answer. */
  hasAnswerField: boolean
  /** Its shell has the keyboard. */
  isSuspended: boolean
}

export function shownAgent({ id: paneId, agent }: { id: string; agent?: AgentRecord }): Agent | null {
  if (!agent) return null
  const { id, kind, folder, state, sessionId, observedAt, hasDraft, hasAnswerField, isSuspended } = agent
  const displayName = agentDisplayName(kind)
  return {
    id,
    kind,
    state,
    sessionId,
    paneId,
    cwd: folder,
    displayName,
    observedAtUnixMs: String(observedAt),
    hasDraft,
    hasAnswerField,
    isSuspended,
  }
}

export function readAgentRecord(stored: unknown): AgentRecord | undefined {
  if (!isPlainRecord(stored)) return undefined
  return {
    id: stringValue(stored.id),
    kind: stringValue(stored.kind),
    folder: stringValue(stored.folder),
    state: AGENT_STATES.find(state => state === stored.state) ?? 'UNKNOWN',
    sessionId: stringValue(stored.sessionId),
    observedAt: numberValue(stored.observedAt),
    signal: stringValue(stored.signal),
    processStatus: stringValue(stored.processStatus),
    workedAt: numberValue(stored.workedAt),
    hasDraft: stored.hasDraft === true,
    hasAnswerField: false,
    isSuspended: stored.isSuspended === true,
  }
}
