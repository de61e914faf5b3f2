/*
 * Checks when a queued prompt may be sent, by itself or by the user, and when it leaves the queue,
 * with agents and items that hold only the fields each case needs.
 */
import { expect, test } from 'vitest'
import { AGENT_STATES, type Agent } from '../agents/agent'
import {
  advancePromptQueue,
  canSendQueuedPrompt,
  type PromptQueueItem,
  sendablePromptIds,
} from './prompt-queue'

test('a prompt leaves the queue once it is typed, where nobody hears of the agent’s work', () => {
  const agent = { id: 'a', paneId: 'p', state: 'UNKNOWN', observedAtUnixMs: '1' } as Agent
  const item = { id: 'i', paneId: 'p', agentId: 'a', observedAtUnixMs: '1' } as PromptQueueItem
  const left = (['queued', 'awaiting-agent'] as const).map(
    status => advancePromptQueue([{ ...item, status } as PromptQueueItem], new Map([['p', agent]])).length,
  )
  // UNKNOWN ends only the item that awaits the agent. The queued one has a time too, so it is
  // pasted but still lacks its Enter, and stays.
  expect(left).toEqual([1, 0])
})

test('a prompt is typed by itself where the agent waits for one, also after a turn that has failed', () => {
  // Without a time here or a draft in the agent, nothing but the agent's state decides.
  const item = { id: 'i', paneId: 'p', agentId: 'a', status: 'queued' } as PromptQueueItem
  const states = AGENT_STATES.filter(state => {
    const agent = { id: 'a', paneId: 'p', state } as Agent
    return sendablePromptIds([item], new Map([['p', agent]])).length > 0
  })
  expect(states.toSorted()).toEqual(['COMPLETED_UNREAD', 'FAILED', 'IDLE'])
})

test.each([
  [{ state: 'WORKING' }, false],
  [{ state: 'NEEDS_ACTION', hasAnswerField: false }, false],
  [{ state: 'NEEDS_ACTION', hasAnswerField: true }, true],
  [{ state: 'UNKNOWN', isSuspended: false }, true],
  [{ state: 'UNKNOWN', isSuspended: true }, false],
])('the user may send a prompt to %j: %s', (agent, expected) => {
  // It has no agentId: sending by hand does not compare agents, as sendablePromptIds does.
  const item = { id: 'i', paneId: 'p', status: 'queued' } as PromptQueueItem
  expect(canSendQueuedPrompt([item], 'i', agent as Agent)).toBe(expected)
})
