/*
 * Counts the reads to show which callers share one, and lets the first fail to show that a failure
 * blocks nobody after it.
 */
import { expect, test } from 'vitest'
import { readUntilKnown, shareReads } from './share-reads'

test('callers during a read share one more, also after a failure', async () => {
  let count = 0
  const read = shareReads(async () => {
    count++
    // Keeps the first read running while the three later callers arrive, so they wait together for
    // read 2.
    await new Promise(resolve => setTimeout(resolve))
    if (count === 1) throw new Error('The first read fails.')
    return count
  })
  const first = read()
  const later = [read(), read(), read()]
  await expect(first).rejects.toThrow('The first read fails.')
  expect(await Promise.all(later)).toEqual([2, 2, 2])
  expect(await read()).toBe(3)
})

test('what stays as it is is read until that succeeds', async () => {
  let count = 0
  const read = readUntilKnown(async () => {
    count++
    if (count === 1) throw new Error('The first read fails.')
    return count
  })
  await expect(Promise.all([read(), read()])).rejects.toThrow('The first read fails.')
  // The failure was forgotten, so read 2 runs, and its result answers both calls.
  expect([await read(), await read()]).toEqual([2, 2])
})
