export interface Agent {
  id: string
  kind: string
  state: AgentState
  sessionId: string
  paneId: string
  cwd: string
  displayName: string
  observedAtUnixMs: string
}

export type AgentState =
  | 'AGENT_STATE_UNSPECIFIED'
  | 'STARTING'
  | 'WORKING'
  | 'NEEDS_ACTION'
  | 'COMPLETED_UNREAD'
  | 'IDLE'
  | 'FAILED'
  | 'EXITED'
  | 'UNKNOWN'
