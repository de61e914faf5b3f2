/*
 * Checks the window against a simulated line, one millisecond per step: each picture occupies the
 * line for its size divided by the speed, and its receipt returns one round trip later.
 */
import { expect, test } from 'vitest'
import { LineWindow } from './line-window'

const ROUND_TRIP_MS = 80
const FRAME_BYTES = 10_000
const FRAME_EVERY_MS = 16

/** Pictures that come as fast as they may, over ten seconds: how many arrive, and how long the last ones had to queue. */
function flood(bytesPerMs: number) {
  const line = new LineWindow()
  const underWay: { sequence: number; confirmedAt: number }[] = []
  const queuedMs: number[] = []
  let isFreeAt = 0
  for (let now = 0; now < 10_000; now++) {
    // Receipts go in first, so the question below sees the room they have made.
    while (underWay[0] && underWay[0].confirmedAt <= now) line.confirm(underWay.shift()!.sequence, now)
    if (now % FRAME_EVERY_MS > 0 || line.isFull('view')) continue
    queuedMs.push(Math.max(isFreeAt - now, 0))
    isFreeAt = Math.max(isFreeAt, now) + FRAME_BYTES / bytesPerMs
    line.note({ sequence: now, name: 'view', bytes: FRAME_BYTES, at: now })
    underWay.push({ sequence: now, confirmedAt: isFreeAt + ROUND_TRIP_MS })
  }
  // The first half is left out, where the window is still finding its size.
  return { frames: queuedMs.length, longestQueueMs: Math.max(...queuedMs.slice(queuedMs.length / 2)) }
}

test('a slow line is kept busy without a queue, and a quick one gets every picture', () => {
  const slow = flood(125)
  // A picture takes 10,000 / 125 = 80 ms, so ten seconds hold at most 125.
  expect(slow.frames).toBeGreaterThan(80)
  expect(slow.longestQueueMs).toBeLessThan(200)
  // One is offered every 16 ms, which makes 625.
  expect(flood(100_000).frames).toBeGreaterThan(600)
})
