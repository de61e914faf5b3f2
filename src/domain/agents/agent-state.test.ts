/*
 * Checks when an idle agent counts as stale: from exactly one day on, and only if its time of
 * observation is above zero.
 */
import { expect, test } from 'vitest'
import type { Agent } from './agent'
import { isStaleIdleAgent } from './agent-state'

const NOW = 1_800_000_000_000
const DAY_MS = 86_400_000

// An age of 86,399,999 ms is one short.
test.each([
  ['IDLE', String(NOW - DAY_MS), true],
  ['IDLE', String(NOW - DAY_MS + 1), false],
  ['IDLE', '0', false],
  ['IDLE', '', false],
  ['WORKING', '1', false],
] as const)('%s since %s: stale is %s', (state, observedAtUnixMs, expected) => {
  expect(isStaleIdleAgent({ state, observedAtUnixMs } as Agent, NOW)).toBe(expected)
})
