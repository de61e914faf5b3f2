import { expect, test } from 'vitest'
import { readAgentEvents } from './agent-events'

test('an answer is found in whatever pieces it comes, also behind a long file that the agent has read', () => {
  const { outcome, add, finish } = readAgentEvents('claude')
  const lines = [{ session_id: 'ü' }, { file: 'x'.repeat(20_000_000) }, { type: 'result', result: 'done: ü' }]
  const output = Buffer.from(lines.map(line => JSON.stringify(line)).join('\n'))
  for (const [from, to, length] of [
    [0, 100, 1],
    [100, output.length - 100, 64 * 1024],
    [output.length - 100, output.length, 1],
  ] as const) {
    for (let at = from; at < to; at += length) add(output.subarray(at, Math.min(at + length, to)))
  }
  finish()
  expect(outcome).toEqual({ sessionId: 'ü', answer: 'done: ü' })
})
