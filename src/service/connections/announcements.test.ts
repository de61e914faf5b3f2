/*
 * Checks when events go out and to whom. The first test drives the announcements alone, with a
 * fake clock and a stub connection; the second asks a whole service to open a file while three
 * connections of two computers are there.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { openPane } from '../agents/testing/replayed-agent'
import { startTestService } from '../testing/test-service'
import { callerIn } from '../tool/testing/caller-in'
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
  // An attachment id that is not empty makes this a connection that is told of events, and
  // whenFree acts at once, so no backlog delays them.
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
    // Longer than the intervals of 1000 and 500 ms, so the next round has only the short delay of
    // 50 ms to wait for.
    await vi.advanceTimersByTimeAsync(1100)
    return told.splice(0).sort()
  }
  expect(await change()).toEqual(['STATE_CHANGED', 'WORKFLOWS_CHANGED'])
  // An interval measured by the date would now take an hour longer to pass.
  vi.setSystemTime(Date.now() - 3_600_000)
  expect(await change()).toEqual(['STATE_CHANGED', 'WORKFLOWS_CHANGED'])
})

test('what is to be shown goes to the latest connection of the computer that was used last', async () => {
  const service = await startTestService()
  const file = join(service.home, 'notes.txt')
  writeFileSync(file, '')
  const lost = await service.connect('here')
  const { id } = await lost.createWorkspace(service.home, 'Test')
  const pane = await openPane(lost, id, service.home)
  const ask = await callerIn(service.home, pane)
  const other = await service.connect('there')
  await other.getSnapshot()
  // Has the client id of the first connection, which is still open, so one computer has two.
  const again = await service.connect('here')
  await again.getSnapshot()
  const clients = { lost, other, again }
  // Names come in the order of the clients above, once per event, and not in the order of time.
  const shown = () =>
    Object.entries(clients).flatMap(([name, { events }]) =>
      events.filter(({ kind }) => kind === 'fileOpenRequested').map(() => name),
    )
  await ask('open', file)
  await expect.poll(shown).toEqual(['again'])
  // Counts as a use, which makes the other computer the latest. The earlier event stays in the
  // list.
  await other.focusBrowserSession('page')
  await ask('open', file)
  await expect.poll(shown).toEqual(['other', 'again'])
})
