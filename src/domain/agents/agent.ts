export interface Agent {
  id: string
  kind: string
  state: AgentState
  sessionId: string
  paneId: string
  cwd: string
  displayName: string
  observedAtUnixMs: string
  /** Something that nobody has sent stands in its prompt, or may. Older services do not tell. */
  hasDraft: boolean
  /** Its question takes a text for an answer. Older services do not tell. */
  hasAnswerField: boolean
  /** Its shell has the keyboard, as after Ctrl+Z. Older services do not tell. */
  isSuspended: boolean
}

export const AGENT_STATES = [
  'AGENT_STATE_UNSPECIFIED',
  'STARTING',
  'WORKING',
  'NEEDS_ACTION',
  'COMPLETED_UNREAD',
  'IDLE',
  'FAILED',
  'EXITED',
  'UNKNOWN',
] as const

export type AgentState = (typeof AGENT_STATES)[number]
