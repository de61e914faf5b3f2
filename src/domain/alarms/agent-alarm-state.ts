import type { Agent, AgentState } from '../agents/agent'

export interface AgentAlarmTransition {
  /** Absent when this conversation is seen for the first time. */
  previousState?: AgentState
  completion: boolean
  attention: boolean
}

type Observed = Pick<Agent, 'id' | 'kind' | 'sessionId' | 'state'>

/** Turns the states in which the agents of one machine are seen into the moments that are worth an alarm. */
export class AgentAlarmState {
  private readonly observations = new Map<string, Observed & { completionUnread: boolean }>()

  observe({ id, kind, sessionId, state }: Observed): AgentAlarmTransition {
    const stored = this.observations.get(id)
    const isSame =
      stored?.kind === kind && (!sessionId || !stored.sessionId || stored.sessionId === sessionId)
    const prior = isSame ? stored : undefined
    const isCompleted = state === 'COMPLETED_UNREAD' || state === 'EXITED'
    const wasUnread = prior?.completionUnread ?? false
    // Going back to work does not mean that anybody has looked.
    const completionUnread = state !== 'IDLE' && state !== 'STARTING' && (isCompleted || wasUnread)
    this.observations.set(id, {
      id,
      kind,
      sessionId: sessionId || prior?.sessionId || '',
      state,
      completionUnread,
    })

    const hasChanged = prior !== undefined && prior.state !== state
    return {
      previousState: prior?.state,
      completion: hasChanged && isCompleted && !wasUnread,
      attention: hasChanged && (state === 'NEEDS_ACTION' || state === 'FAILED'),
    }
  }

  /** Forgets every other agent. */
  retain(ids: ReadonlySet<string>): void {
    for (const id of this.observations.keys()) {
      if (!ids.has(id)) this.observations.delete(id)
    }
  }
}
