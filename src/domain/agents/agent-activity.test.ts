/*
 * Checks how agent states are sorted into counts. Idle agents appear only in the tally, exited
 * ones in neither result, and failed or unknown states count as warnings, four in the last case.
 */
import { expect, test } from 'vitest'
import type { AgentState } from './agent'
import { summarizeAgentActivity, tallyAgentStates } from './agent-activity'

test.each<[AgentState[], summary: object, idle: number]>([
  [['IDLE', 'EXITED'], { working: 0, warning: 0, done: 0 }, 1],
  [['STARTING', 'WORKING', 'COMPLETED_UNREAD'], { working: 2, warning: 0, done: 1 }, 0],
  [['NEEDS_ACTION', 'FAILED', 'UNKNOWN', 'AGENT_STATE_UNSPECIFIED'], { working: 0, warning: 4, done: 0 }, 0],
])('%j', (states, summary, idle) => {
  expect(summarizeAgentActivity(states.map(state => ({ state })))).toEqual(summary)
  expect(tallyAgentStates(states).idle).toBe(idle)
})
