/*
 * Checks when the cache asks its reader and when it answers by itself. A clock set by hand and a
 * log of requests such as "a 100" make both visible.
 */
import { expect, test } from 'vitest'
import { AgentHistoryCache, SupersededRequestError } from './agent-history-cache'

function start() {
  const clock = { now: 0 }
  const asked: string[] = []
  const cache = new AgentHistoryCache(
    async (workspaceId, limit) => {
      asked.push(`${workspaceId} ${limit}`)
      // With at most 80 entries and no more to come, `hasMore` can only turn true through the
      // cache's own cut.
      return { entries: Array(Math.min(limit, 80)), hasMore: false }
    },
    () => clock.now,
  )
  const list = (workspaceId: string, limit: number, force = false) =>
    cache.list(workspaceId, limit, 'workspace', '', force)
  return { clock, asked, cache, list }
}

test('reads share a request that covers them, for a second', async () => {
  const { clock, asked, list } = start()
  // The reads of 200 wait for the request of 100; the first to wake starts another, which the
  // second joins.
  await Promise.all([list('a', 100), list('a', 100), list('a', 200), list('a', 200)])
  expect(await list('a', 50)).toMatchObject({ entries: { length: 50 }, hasMore: true })
  expect(asked).toEqual(['a 100', 'a 200'])
  await list('a', 1, true)
  clock.now = 1000
  await list('a', 1)
  expect(asked.slice(2)).toEqual(['a 1', 'a 1'])
})

test('nobody gets a listing from before its workspace changed', async () => {
  const { cache, list } = start()
  const reads = [list('a', 10), list('a', 10), list('a', 20), list('ab', 10)]
  cache.invalidate('a')
  const wasSuperseded = reads.map(read =>
    read.then(
      () => false,
      failure => failure instanceof SupersededRequestError,
    ),
  )
  expect(await Promise.all(wasSuperseded)).toEqual([true, true, true, false])
})

test('of too many scopes the one unused for longest is forgotten', async () => {
  const { asked, list } = start()
  // Reading `a` again leaves `b` unused for longest, so `q` pushes out `b`, and only `b` is asked
  // for again.
  for (const id of 'abcdefghijklmnopaqab') await list(id, 1)
  expect(asked.slice(16)).toEqual(['q 1', 'b 1'])
})
