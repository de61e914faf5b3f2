/*
 * Drives the pacing with a page whose confirmations the tests give by hand, so that it stays
 * behind until they let it go on.
 */
import { expect, test } from 'vitest'
import { PacedPushes } from './paced-pushes'

test('a page that is behind gets only the newest push of each subject, and that for sure', async () => {
  const confirmations: (() => void)[] = []
  const pushes = new PacedPushes(() => new Promise<void>(resolve => confirmations.push(resolve)))
  const sent: string[] = []
  for (let number = 1; number <= 100; number++) {
    for (const subject of ['a', 'b']) pushes.push(subject, () => sent.push(subject + number))
  }
  // Twelve pushes go out at once, a1 to b6; after that only the newest of each subject waits.
  expect(sent.splice(0).at(-1)).toBe('b6')
  confirmations[0]!()
  await expect.poll(() => sent).toEqual(['a100', 'b100'])
})

test('no more than 1000 subjects wait for a page that hangs, and it gets a few at a time', async () => {
  const confirmations: (() => void)[] = []
  const pushes = new PacedPushes(() => new Promise<void>(resolve => confirmations.push(resolve)))
  const sent: number[] = []
  for (let number = 1; number <= 5000; number++) pushes.push(String(number), () => sent.push(number))
  sent.length = 0
  // Each confirmation makes room for four more, and the fourth of those asks for another
  // confirmation.
  for (let taken = 4; taken <= 1000; taken += 4) {
    confirmations.shift()!()
    await Promise.resolve()
    expect(sent).toHaveLength(taken)
  }
  // The oldest subjects gave way to newer ones, which leaves the last 1000.
  expect([sent[0], sent.at(-1)]).toEqual([4001, 5000])
})
