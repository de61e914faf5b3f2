/*
 * Feeds each case's wheel samples to a fresh gesture and compares only the last answer. A sample
 * without its own time gets 1000, so several of them have no gap between them and yield no
 * velocity.
 */
import { expect, test } from 'vitest'
import { BrowserNavigationGesture, type GestureProgress } from './navigation-gesture'

const COMPLETION_PX = 200

type Sample = [deltaX: number, deltaY?: number, timestamp?: number]

/**
 * In the fling, -30 px within 20 ms make -1500 px/s, past the 1100 needed, though only 60 of 200
 * px are covered. After +100 the same speed points against the remaining +70.
 */
const cases: [name: string, samples: Sample[], result: Partial<GestureProgress> | null][] = [
  ['a short way is not enough', [[-150]], { direction: 'back', progress: 0.75, ready: false }],
  ['a quarter of the page is', [[150], [50]], { direction: 'forward', progress: 1, ready: true }],
  ['4 px mean nothing', [[4]], null],
  ['a little more shows', [[4.5]], { ready: false }],
  ['a diagonal does not begin a swipe', [[10, 5]], null],
  [
    'nor is one lost that wanders later',
    [
      [13, 5],
      [10, 50],
    ],
    { distance: 23 },
  ],
  ['a fling needs no distance', [[-30], [-30, 0, 1020]], { distance: 60, ready: true }],
  ['unless it leads the other way', [[100], [-30, 0, 1020]], { distance: 70, ready: false }],
  ['time that runs backwards begins anew', [[100], [-20, 0, 900]], { direction: 'back', distance: 20 }],
]

test.each(cases)('%s', (_name, samples, result) => {
  const gesture = new BrowserNavigationGesture()
  const found = samples
    .map(([deltaX, deltaY = 0, timestamp = 1000]) =>
      gesture.update({ deltaX, deltaY, timestamp }, COMPLETION_PX),
    )
    .at(-1)
  if (result) expect(found).toMatchObject(result)
  else expect(found).toBeNull()
})
