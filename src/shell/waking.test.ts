/*
 * Moves the wall clock and the steady clock by the seconds of each row, lets one check of the
 * watcher run, and expects a wake to be told or not.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { watchWaking } from './waking'

test.each([
  ['linux', 'an hour of sleep', { wall: 3600, steady: 2, isResumed: true }],
  ['linux', 'ten busy seconds', { wall: 10, steady: 10, isResumed: false }],
  ['darwin', 'an hour of sleep', { wall: 3600, steady: 3600, isResumed: true }],
  ['darwin', 'four busy seconds', { wall: 4, steady: 4, isResumed: false }],
])('on %s, %s is told from the clocks', (system, _, { wall, steady, isResumed }) => {
  const { platform } = process
  Object.defineProperty(process, 'platform', { value: system })
  vi.stubEnv('DBUS_SESSION_BUS_ADDRESS', '')
  vi.useFakeTimers({ toFake: ['setInterval'] })
  const clocks = [vi.spyOn(Date, 'now'), vi.spyOn(performance, 'now')]
  const tell = (...seconds: number[]) =>
    clocks.forEach((clock, index) => {
      clock.mockReturnValue(seconds[index]! * 1000)
    })
  // The watcher takes its first reading as it starts, so the clocks need values before that.
  tell(0, 0)
  const listener = vi.fn()
  const stop = watchWaking(listener)
  onTestFinished(() => {
    stop()
    vi.restoreAllMocks()
    vi.useRealTimers()
    Object.defineProperty(process, 'platform', { value: platform })
  })
  // On linux, 3600 - 2 leaves 3598 seconds, above the limit of 2; on darwin, 4 stays below 7.
  tell(wall, steady)
  vi.advanceTimersToNextTimer()
  expect(listener.mock.calls).toEqual(isResumed ? [['resumed']] : [])
})
