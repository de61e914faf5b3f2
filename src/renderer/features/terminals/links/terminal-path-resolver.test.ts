/*
 * Checks how the resolver caches answers about paths, with a mocked ask function and fake timers
 * in place of a terminal's machine and real waiting. Each test builds its own resolver, so no
 * answer carries over, and counts the calls of ask to tell a remembered answer from a new
 * question.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { TerminalPathResolution } from '../../../../domain/terminals/terminal-requests'
import type { TerminalLink } from './terminal-link'
import { TerminalPathResolver } from './terminal-path-resolver'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/**
 * The ranges are left out because the results checked here do not depend on them. With preferred
 * at 1, the preview starts as "a".
 */
const link = {
  kind: 'resource',
  candidates: [{ value: 'a b' }, { value: 'a' }],
  preferred: 1,
} as unknown as TerminalLink

function resolverAnswering(answer: TerminalPathResolution) {
  const ask = vi.fn(async () => answer)
  return { ask, resolver: new TerminalPathResolver(ask) }
}

test.each([
  [true, 5000],
  [false, 1000],
])('an answer that says found: %s holds for %d ms, or until files change', async (found, holdsMs) => {
  const { ask, resolver } = resolverAnswering({ candidateIndex: 0, path: '/tmp/a b', found })
  expect(resolver.preview(link, '/tmp').value).toBe('a')
  // The second call finds the first one's answer still pending, which does not expire, and so
  // shares its promise.
  const answers = await Promise.all([resolver.resolve(link, '/tmp'), resolver.resolve(link, '/tmp')])
  expect(answers[1]).toMatchObject({ value: '/tmp/a b', isMissing: !found })
  vi.advanceTimersByTime(holdsMs - 1)
  expect(resolver.preview(link, '/tmp').value).toBe('/tmp/a b')
  await resolver.resolve(link, '/tmp')
  expect(ask.mock.calls).toEqual([[['a b', 'a'], '/tmp', 1]])
  // An answer holds only while its expiry lies ahead, so at exactly 5000 or 1000 ms it is asked
  // for again.
  vi.advanceTimersByTime(1)
  await resolver.resolve(link, '/tmp')
  resolver.clear()
  await resolver.resolve(link, '/tmp')
  expect(ask).toHaveBeenCalledTimes(3)
})

test('an answer that names no reading is a failure, after which it is asked again', async () => {
  // Two readings have the indexes 0 and 1, so 2 names none.
  const { ask, resolver } = resolverAnswering({ candidateIndex: 2, path: '/tmp/a b', found: true })
  await expect(resolver.resolve(link, '/tmp')).rejects.toThrow('Invalid terminal path resolution.')
  await expect(resolver.resolve(link, '/tmp')).rejects.toThrow()
  expect(ask).toHaveBeenCalledTimes(2)
})
