import { expect, onTestFinished, test, vi } from 'vitest'
import { Announcements } from './announcements'
import type { Connection } from './connection'
import type { MessageCodec } from './message-codec'

test('clients hear of titles and workflows at once, also after the clock was set back', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const told: string[] = []
  const codec = {
    encodeEvent: (_: number, { stateChanged }: { stateChanged: { reason: string } }) => stateChanged.reason,
  }
  const connection = {
    attachmentId: 'a',
    send: (event: string) => told.push(event),
    whenFree: (_: string, act: () => void) => act(),
  }
  const announcements = new Announcements(
    codec as unknown as MessageCodec,
    new Set([connection as unknown as Connection]),
  )
  const change = async () => {
    announcements.namesChanged()
    announcements.workflowsChanged()
    await vi.advanceTimersByTimeAsync(1100)
    return told.splice(0).sort()
  }
  expect(await change()).toEqual(['STATE_CHANGED', 'WORKFLOWS_CHANGED'])
  vi.setSystemTime(Date.now() - 3_600_000)
  expect(await change()).toEqual(['STATE_CHANGED', 'WORKFLOWS_CHANGED'])
})
