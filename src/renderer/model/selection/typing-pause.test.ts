/*
 * Checks how long `typingPaused` waits after the last key, on fake time and with an event target
 * as the page. Each case types first and asks then; the promise must be pending one millisecond
 * before its pause ends and settled at the end.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { shell } from '../state/shell-store'
import { followTyping, hearTyping, typingPaused } from './typing-pause'

const page = new EventTarget()
const query = vi.fn(async () => {})
const press = (key: string) => () => page.dispatchEvent(Object.assign(new Event('keydown'), { key }))

/**
 * The second key comes with the first query, so the pause starts over: 2000 + 2000, or 1000 + 1000
 * where 1000 is asked for.
 */
const typeUnheard = () => {
  hearTyping()
  query.mockImplementationOnce(async () => hearTyping())
}

/**
 * The second Enter comes at 500 ms, and after it the full pause counts: 500 + 2000 = 2500.
 */
const runAnother = () => {
  press('Enter')()
  query.mockImplementationOnce(async () => void press('Enter')())
}

const runAndTurnAway = () => {
  press('Enter')()
  shell.setState({ selectedPaneId: 'next' })
}

beforeAll(() => {
  vi.useFakeTimers()
  vi.stubGlobal('addEventListener', page.addEventListener.bind(page))
  vi.stubGlobal('navigator', { permissions: { query } })
  followTyping()
})

// Enter records the leaf in front, so this is set before a case types.
beforeEach(() => shell.setState({ selectedPaneId: 'front' }))

test.each([
  ['in the middle of a word', press('w'), 'other', 2000],
  ['between two lines', press('Enter'), 'other', 2000],
  ['of the very command that was run', press('Enter'), 'front', 500],
  ['of a command whose terminal was left', runAndTurnAway, 'front', 2000],
  ['of a command before the last', runAnother, 'front', 2500],
  ['while a site is being typed in', hearTyping, 'front', 2000],
  ['while Chromium holds keys back', typeUnheard, 'front', 4000],
  ['after another has failed', typeUnheard, 'other', 2000, 1000],
])('what opens %s leaves the next letters where their user is', async (_, type, paneId, pauseMs, asked?) => {
  type()
  const opened = vi.fn()
  void typingPaused(paneId, asked).then(opened)
  await vi.advanceTimersByTimeAsync(pauseMs - 1)
  expect(opened).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1)
  expect(opened).toHaveBeenCalled()
})
