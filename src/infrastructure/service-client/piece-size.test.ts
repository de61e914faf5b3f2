/*
 * Feeds PieceSize a few arrivals on a frozen clock and checks the size it settles on, to within
 * 1000 bytes.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { FILE_CHUNK_BYTES, FIRST_PIECE_BYTES, PieceSize } from './piece-size'

test.each([
  ['a line of 1 Mbit/s', [[FIRST_PIECE_BYTES, 131]], 125_000],
  ['a quick line', [[FIRST_PIECE_BYTES, 1]], FILE_CHUNK_BYTES],
  [
    'a line that was slow for a moment',
    [
      [FIRST_PIECE_BYTES, 60_000],
      [32_768, 10],
    ],
    FILE_CHUNK_BYTES,
  ],
  [
    'a line of which only a short answer is known',
    [
      [300, 80],
      [0, 80],
    ],
    FIRST_PIECE_BYTES,
  ],
])('%s gets pieces that it carries in a second', (_, carried, expected) => {
  vi.useFakeTimers({ toFake: ['performance'] })
  onTestFinished(() => void vi.useRealTimers())
  const pieces = new PieceSize(1000)
  // Going back 131 ms on the frozen clock makes 16,384 * 1000 / 131, about 125,069 bytes, fit into
  // a second.
  for (const [length, tookMs] of carried) pieces.learn(length!, performance.now() - tookMs!)
  expect(Math.abs(pieces.bytes - expected)).toBeLessThan(1000)
})
