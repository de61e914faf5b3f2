import { expect, test } from 'vitest'
import type { Agent } from '../agents/agent'
import { advancePromptQueue, type PromptQueueItem } from './prompt-queue'

test('a prompt leaves the queue once it is typed, where nobody hears of the agent’s work', () => {
  const agent = { id: 'a', paneId: 'p', state: 'UNKNOWN', observedAtUnixMs: '1' } as Agent
  const item = { id: 'i', paneId: 'p', agentId: 'a', observedAtUnixMs: '1' } as PromptQueueItem
  const left = (['queued', 'awaiting-agent'] as const).map(
    status => advancePromptQueue([{ ...item, status } as PromptQueueItem], new Map([['p', agent]])).length,
  )
  expect(left).toEqual([1, 0])
})
