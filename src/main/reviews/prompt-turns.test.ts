/*
 * Checks how a pane passes between two windows, by an end or by closing.
 */
import { expect, test } from 'vitest'
import { PromptTurns } from './prompt-turns'

test('a pane is for one open window at a time', () => {
  const turns = new PromptTurns()
  const [one, other] = [{ state: { open: true } }, { state: { open: true } }]
  const take = (window: typeof one, pane = 'pane') => turns.take('local', pane, window)
  expect([take(one), take(one), take(other), take(other, 'next')]).toEqual([true, true, false, true])
  expect([turns.end('local', 'pane', other), turns.end('local', 'pane', one), take(other)]).toEqual([
    false,
    true,
    true,
  ])
  // This window never ended its turn, but being closed it no longer blocks the pane.
  other.state.open = false
  expect(take(one)).toBe(true)
})
