/*
 * Checks how fast a pointer near an edge scrolls, then runs the timer loop on fake time.
 */
import { expect, test, vi } from 'vitest'
import { autoScrollRows, SelectionAutoScroller } from './selection-auto-scroller'

// The zone is 32 px deep here, so 116 is half way into the upper one and gives 2 of at most 4
// rows.
test.each([
  [300, 0],
  [131, -1],
  [116, -2],
  [100, -4],
  [-500, -4],
  [470, 1],
  [500, 4],
])('a pointer at %i px scrolls by %i rows', (y, rows) => {
  expect(autoScrollRows(y, { top: 100, bottom: 500 }, 20)).toBe(rows)
})

test('it scrolls on until there is nothing left, it is stopped, or it fails', async () => {
  vi.useFakeTimers()
  // The 0 ends the first run, and the fourth scroll returns false, which ends the second.
  const left = [3, 2, 1, 0, 5, 5, 5]
  const scrolled: number[] = []
  const scroller = new SelectionAutoScroller(
    () => left.shift() ?? 0,
    async rows => scrolled.push(rows) < 4,
  )
  scroller.start()
  await vi.advanceTimersByTimeAsync(1000)
  expect(scrolled).toEqual([3, 2, 1])
  scroller.start()
  await vi.advanceTimersByTimeAsync(1000)
  expect(scrolled).toEqual([3, 2, 1, 5])
  scroller.start()
  scroller.stop()
  await vi.advanceTimersByTimeAsync(1000)
  expect(scrolled.length).toBe(4)
  vi.useRealTimers()
})
