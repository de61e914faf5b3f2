import { expect, test, vi } from 'vitest'
import { shell } from '../state/shell-store'
import { followTyping, typingPaused } from './typing-pause'

test.each([
  ['in the middle of a word', 'w', 'other', 2000],
  ['between two lines', 'Enter', 'other', 2000],
  ['of the very command that was run', 'Enter', 'front', 500],
])('what opens %s leaves the next letters where their user is', async (_, key, paneId, pauseMs) => {
  vi.useFakeTimers()
  const page = new EventTarget()
  vi.stubGlobal('addEventListener', page.addEventListener.bind(page))
  shell.setState({ selectedPaneId: 'front' })
  followTyping()
  page.dispatchEvent(Object.assign(new Event('keydown'), { key }))
  const opened = vi.fn()
  void typingPaused(paneId).then(opened)
  await vi.advanceTimersByTimeAsync(pauseMs - 1)
  expect(opened).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1)
  expect(opened).toHaveBeenCalled()
})
