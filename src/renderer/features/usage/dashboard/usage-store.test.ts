/*
 * Checks how the usage store repeats a pending load, drops late answers and treats failures, using
 * fake timers and a stubbed `quilfen`.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { UsageSnapshot } from '../../../../domain/usage/usage-records'
import { forgetUsage, loadUsage, usageStore } from './usage-store'

const snapshotAt = (updatedAtUnixMs: string) => ({ updatedAtUnixMs, scanError: '' }) as UsageSnapshot
const getUsageSnapshot = vi.fn<(range: number, refresh: string) => Promise<UsageSnapshot | null>>()

// The retry count and timer live in the store's module and outlast a test, so they are reset here
// along with the state.
beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('quilfen', { getUsageSnapshot })
  getUsageSnapshot.mockReset()
  forgetUsage()
})

test('while the first scan runs, it is asked for every 3 s, at most 60 times', async () => {
  getUsageSnapshot.mockResolvedValue(snapshotAt('0'))
  await loadUsage(30)
  await vi.advanceTimersByTimeAsync(2999)
  expect(getUsageSnapshot).toHaveBeenCalledTimes(1)
  await vi.advanceTimersByTimeAsync(1)
  expect(getUsageSnapshot).toHaveBeenCalledTimes(2)
  // Ten minutes would have room for 200 retries. The count stops at 61: the first load and 60
  // retries.
  await vi.advanceTimersByTimeAsync(600_000)
  expect(getUsageSnapshot).toHaveBeenCalledTimes(61)

  // A finished scan adds the one call and starts no timer.
  getUsageSnapshot.mockResolvedValue(snapshotAt('1'))
  await loadUsage(30, 'full')
  await vi.advanceTimersByTimeAsync(600_000)
  expect(getUsageSnapshot).toHaveBeenCalledTimes(62)
})

test('the answer to an overtaken load is dropped, and a failure keeps what is known', async () => {
  const answers: ((snapshot: UsageSnapshot | null) => void)[] = []
  getUsageSnapshot.mockImplementation(() => new Promise(resolve => answers.push(resolve)))
  const loads = [loadUsage(30), loadUsage(7)]
  // The newer load is answered first, so the older answer arrives late and must change nothing.
  answers[1]!(snapshotAt('7'))
  answers[0]!(snapshotAt('30'))
  await Promise.all(loads)
  expect(usageStore.getState()).toMatchObject({ snapshot: { updatedAtUnixMs: '7' }, loading: null })

  getUsageSnapshot.mockRejectedValue(new Error('Broken'))
  await loadUsage(7)
  expect(usageStore.getState()).toMatchObject({ snapshot: { updatedAtUnixMs: '7' }, error: 'Broken' })
})
