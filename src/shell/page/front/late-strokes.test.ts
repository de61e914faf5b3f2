/*
 * Feeds `afterPause` key and click events with times of its own making, and checks which of them
 * reach the dialog.
 */
import { expect, test } from 'vitest'
import { afterPause } from './late-strokes'

test('a dialog hears nothing of somebody who types or presses on, and everything after a pause', () => {
  const heard: number[] = []
  const takeKey = afterPause(new EventTarget() as HTMLElement, ({ timeStamp }) => heard.push(timeStamp))
  const openedAt = performance.now()
  const press = (afterMs: number, type = 'keydown') =>
    takeKey(
      Object.defineProperty(new Event(type), 'timeStamp', { value: openedAt + afterMs }) as KeyboardEvent,
    )
  for (const afterMs of [100, 400, 800, 1200]) press(afterMs)
  // The end of a long press.
  press(1900, 'click')
  expect(heard).toEqual([])
  // The click moved the last time on to 1900, so 2500 comes after 600 ms, above the 500 needed.
  for (const afterMs of [2500, 2600]) press(afterMs)
  expect(heard).toEqual([openedAt + 2500, openedAt + 2600])
})
