/*
 * Runs keepReconnecting against a bridge that refuses each connection and counts the attempts.
 * Fake timers make the waiting times exact, and a separate event target stands for the window.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { ConnectionProfile } from '../../../domain/machines/connection-profile'
import { initialShellState, type ShellState } from '../../model/state/shell-state'
import { shell } from '../../model/state/shell-store'
import { keepReconnecting } from './keep-reconnecting'

const profile = { connectionId: 'a', displayName: 'a' } as ConnectionProfile
const page = new EventTarget()
let attempts = 0
let stop = () => {}

beforeEach(() => {
  vi.useFakeTimers()
  attempts = 0
  // The second argument replaces the whole state, so nothing is carried over from the test before.
  shell.setState(initialShellState(), true)
  const connect = async () => {
    attempts++
    throw new Error('Connection refused')
  }
  vi.stubGlobal('quilfen', { connectLocal: connect, connectRemote: connect, showMachine() {} })
  vi.stubGlobal('addEventListener', page.addEventListener.bind(page))
  // Comes after the stubs, so that its listeners land on the page object above.
  stop = keepReconnecting()
})
afterEach(() => {
  stop()
  vi.useRealTimers()
})

const lose = (state: Partial<ShellState> = {}) =>
  shell.setState({
    connectionState: 'disconnected',
    connectionFailureReason: 'The service has ended.',
    ...state,
  })

test('attempts follow each other at growing distances, at once when the window gets the focus', async () => {
  lose()
  const times: number[] = []
  for (let second = 1; second <= 100; second++) {
    const before = attempts
    await vi.advanceTimersByTimeAsync(1000)
    if (attempts > before) times.push(second)
  }
  // The gaps are 2, 4, 8, 16, 30 and 30 seconds: doubling, then held at 30.
  expect(times).toEqual([1, 3, 7, 15, 31, 61, 91])

  page.dispatchEvent(new Event('focus'))
  // The focus itself made the eighth attempt. The ninth comes 30 seconds later, so focus does not
  // bring back the short gaps.
  await vi.advanceTimersByTimeAsync(29_000)
  expect(attempts).toBe(8)
  await vi.advanceTimersByTimeAsync(1000)
  expect(attempts).toBe(9)
})

test('a server is tried as soon as there is a network', async () => {
  lose({ activeConnectionId: 'a', connectionProfiles: [profile] })
  page.dispatchEvent(new Event('online'))
  // No timer has advanced, so the attempt must start within the event itself.
  expect(attempts).toBe(1)
})

test.each<[string, Partial<ShellState>]>([
  ['a failure that waits for the user', { connectionFailureReason: 'Permission denied (publickey).' }],
  ['an attempt of the user', { userIsConnecting: true }],
  ['a server that was forgotten', { activeConnectionId: 'b' }],
])('%s stops automatic attempts', async (_, state) => {
  lose()
  // Set after the loss, so an attempt already planned has to be called off too.
  shell.setState(state)
  await vi.advanceTimersByTimeAsync(60_000)
  expect(attempts).toBe(0)
})
