/*
 * Three clients share one tab: the first takes control, the second takes it over, and both release
 * in the end. Keys typed under a lost lease or an old epoch must be refused, so the screen ends in
 * just the two accepted pieces.
 */
import { setTimeout as sleep } from 'node:timers/promises'
import { expect, test, vi } from 'vitest'
import { screenOf, startTestService } from '../testing/test-service'

test('only the loser of a take-over hears of it, and its next write reaches no terminal', async () => {
  const service = await startTestService()
  const [first, second, third] = await Promise.all(['first', 'second', 'third'].map(service.connect))
  const tab = await first!.createTemporaryTab()
  const paneId = tab.panes[0]!.id
  await Promise.all([second!.getSnapshot(), third!.getSnapshot()])

  const lease = await first!.acquireControl(tab.id, false)
  expect(lease.role).toBe('CONTROLLER')
  expect(await first!.acquireControl(tab.id, true)).toEqual(lease)
  expect(await second!.acquireControl(tab.id, false)).toEqual({ role: 'OBSERVER', epoch: lease.epoch })
  await first!.sendInput(paneId, lease.epoch, Buffer.from('one'))

  const taken = await second!.acquireControl(tab.id, true)
  expect(Number(taken.epoch)).toBeGreaterThan(Number(lease.epoch))
  await expect(first!.sendInput(paneId, lease.epoch, Buffer.from('lost'))).rejects.toMatchObject({
    name: 'CONTROL_LEASE_REQUIRED',
  })
  await expect(second!.sendInput(paneId, lease.epoch, Buffer.from('old'))).rejects.toMatchObject({
    name: 'CONTROL_LEASE_STALE',
  })
  await second!.sendInput(paneId, taken.epoch, Buffer.from(' two'))
  await vi.waitFor(async () => expect(await screenOf(service, paneId)).toMatch(/one two$/))

  // This lease was taken over, so the release does nothing and tells nobody.
  await first!.releaseControl(tab.id, lease.epoch)
  await second!.releaseControl(tab.id, taken.epoch)
  await sleep(100)
  const heard = [first, second, third].map(
    client => client!.events.filter(({ kind }) => kind === 'controlLeaseChanged').length,
  )
  // The first hears of losing its lease and of the second's release, the third only of that
  // release, and the second of neither, since both were its own doing.
  expect(heard).toEqual([2, 0, 1])
})
