/*
 * Runs one counter through a series of clicks, each judged against the one before.
 */
import { expect, test } from 'vitest'
import { TerminalClickCounter } from './click-counter'

test('clicks count up to three on one cell within half a second', () => {
  const counter = new TerminalClickCounter()
  const here = { row: 1, column: 2 }
  const there = { row: 1, column: 3 }
  const clicks = [
    [here, 0],
    [here, 500],
    [here, 900],
    [here, 1000],
    [there, 1100],
    [there, 1601],
  ] as const
  // A pause of exactly 500 ms still counts, while the 501 ms from 1100 to 1601 start over.
  expect(clicks.map(([cell, time]) => counter.register(cell, time))).toEqual([1, 2, 3, 3, 1, 1])
  expect(counter.register(here, 1700, 2)).toBe(2)
})
