/*
 * Steps over the minute that the service allows after a client has left, once to see a lease fall
 * free and once to see a terminal end. In between, the setting that keeps terminals is turned off,
 * which decides whether the keeper still holds one.
 */
import { setTimeout as sleep } from 'node:timers/promises'
import { expect, test, vi } from 'vitest'
import { startTestService } from '../testing/test-service'

/** Lets a minute pass for everybody in this process, once the service has noticed that a client has left. */
async function aMinuteLater(): Promise<void> {
  await sleep(100)
  await vi.advanceTimersByTimeAsync(60_000)
}

test('without a client, leases are free after a minute, and terminals end where nobody wants to keep them', async () => {
  // Fake time also runs along with real time, so short timeouts in the service still fire by
  // themselves.
  vi.useFakeTimers({ shouldAdvanceTime: true, toFake: ['setTimeout', 'clearTimeout'] })
  const service = await startTestService()
  const settings = { version: '1', shellPath: '/bin/bash', scrollbackLines: 1000, restartRequiredFields: [] }
  const held = async () => (await service.keeper()).held.length

  const first = await service.connect('first')
  const tab = await first.createTemporaryTab()
  await first.acquireControl(tab.id, false)
  first.close()
  await aMinuteLater()
  const second = await service.connect('second')
  expect(await second.acquireControl(tab.id, false)).toMatchObject({ role: 'CONTROLLER' })
  expect(await held()).toBe(1)

  await second.replaceServiceSettings({ ...settings, retainSessionsAfterLastDetach: false })
  second.close()
  await aMinuteLater()
  expect(await held()).toBe(0)
  const third = await service.connect('third')
  const paneId = tab.panes[0]!.id
  // Showing the pane brings a terminal back, under the same pane id.
  expect(await third.subscribeTerminal(paneId)).toMatchObject({ paneId })
  expect(await held()).toBe(1)
  vi.useRealTimers()
})
