/*
 * Checks that a press entitles a site to an errand once, as time passes and between a page and its
 * frames.
 */
import { expect, test, vi } from 'vitest'
import { SitePresses } from './site-presses'

// The limit is 5000 ms plus the time held up, so 7000 is too late alone but within 5000 + 3000.
test.each([
  ['has just been pressed for', 4000, 0, 'fresh'],
  ['comes long after the press', 7000, 0, 'earlier'],
  ['has been held up since the press', 7000, 3000, 'fresh'],
])('a wish that %s', (_, passedMs, heldMs, expected) => {
  vi.useFakeTimers()
  const presses = new SitePresses()
  presses.hear({ type: 'mouseDown', time: 0, modifiers: 0 }, {})
  vi.advanceTimersByTime(passedMs)
  expect(presses.spend('print', heldMs)).toBe(expected)
  expect(presses.spend('print', heldMs)).toBe('none')
})

test('a frame of another site wishes nothing for what was pressed around it', () => {
  const presses = new SitePresses()
  const page = {}
  const [frame, other] = [{ parent: page }, { parent: page }]
  const key = { type: 'keyDown', time: 0, modifiers: 0 } as const
  presses.hear(key, page)
  // Without a press of its own, the frame falls back to what counts everywhere, where popups start
  // out spent.
  expect(presses.spend('popup', 0, frame)).toBe('none')
  expect(presses.spend('popup', 0, page)).toBe('fresh')
  presses.hear(key, frame)
  expect(presses.spend('popup', 0, other)).toBe('none')
  expect(presses.spend('popup', 0, frame)).toBe('fresh')
  // Page and frame share one press object, so the frame's popup used up the page's too.
  expect(presses.spend('popup', 0, page)).toBe('none')
})
