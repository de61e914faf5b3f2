/*
 * Tests the limit of alarms a minute with a mocked desktop: of 100 alarms from one machine 20 are
 * shown, while another machine still gets its own.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { showNativeAlarm } from './native-alarm'

vi.mock('../../shell/notices/notices', () => ({
  canNotify: async () => true,
  notify: async () => ({ clicked() {}, closed() {}, close() {} }),
}))

test('a machine that raises one alarm after another leaves room for those of others', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const alarm = { title: 'Done', body: '', category: 'completion', sound: false } as const
  const raise = async (machine: string) => (await showNativeAlarm(machine, alarm, () => {})).shown
  const flood = await Promise.all(Array.from({ length: 100 }, () => raise('remote:a')))
  expect(flood.filter(Boolean)).toHaveLength(20)
  expect(await raise('local')).toBe(true)
  // Each counted alarm leaves the count after 60 seconds, so the machine has room again.
  vi.advanceTimersByTime(60_000)
  expect(await raise('remote:a')).toBe(true)
})
