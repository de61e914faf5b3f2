/*
 * Changes the set of listeners from within a delivery, and checks who still hears that event.
 */
import { expect, test } from 'vitest'
import { publishServiceEvent, subscribeServiceEvent } from './service-events'

test('listeners added during a delivery hear the event, removed ones do not', () => {
  const heard: string[] = []
  const first = () => {
    heard.push('first')
    removeLast()
    subscribeServiceEvent(late)
  }
  const late = () => heard.push('late')
  subscribeServiceEvent(first)
  // The same function again is still one entry, so 'first' is heard once.
  subscribeServiceEvent(first)
  const removeLast = subscribeServiceEvent(() => heard.push('last'))

  publishServiceEvent({ kind: 'disconnected', reason: '' })
  expect(heard).toEqual(['first', 'late'])
})
