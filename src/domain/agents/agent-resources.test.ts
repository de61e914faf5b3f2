/*
 * Checks the rules on paths of skills and plug-ins: which folders a user may have searched, which
 * may be deleted, where a plug-in lies, and which of two finds is listed. Paths are cleaned before
 * they are compared, so `..` and a slash at the end make no difference.
 */
import { expect, test } from 'vitest'
import {
  type AgentResource,
  claudePluginFolder,
  dedupeAgentResources,
  isDeletable,
  parseDiscoveryPaths,
} from './agent-resources'

const lines = (count: number) => Array.from({ length: count }, (_, index) => `/skills/${index}`)

// Repeated lines go before the count, so 33 lines with one repeat still fit the limit of 32. A
// tilde stands only alone or before a slash, which rules out `~mina/a`.
test.each([
  [' ~/a \r\n\n/b\n~/a', { paths: ['~/a', '/b'] }],
  ['~', { paths: ['~'] }],
  ['~mina/a', { fault: 'relativePath', path: '~mina/a' }],
  ['/a\nskills', { fault: 'relativePath', path: 'skills' }],
  [[...lines(32), '/skills/0'].join('\n'), { paths: lines(32) }],
  [lines(33).join('\n'), { fault: 'tooManyPaths' }],
])('discovery paths: %j', (text, expected) => {
  expect(parseDiscoveryPaths(text)).toEqual(expected)
})

// A path is refused when it is a kept folder or holds one. Folders are compared by whole names, so
// `/home/members` does not count as part of `/home/me`.
test.each([
  ['/home/me/.codex/skills/a', true],
  ['/home/me', false],
  ['/home/me/code/', false],
  ['/home/me/code/app/skills', true],
  ['/home/me/code/../code/app', false],
  ['/home/members', true],
  ['/home', false],
  ['/', false],
])('%s can be deleted: %s', (path, expected) => {
  expect(isDeletable(path, ['/home/me', '/home/me/code/app/'])).toBe(expected)
})

test.each([
  ['/home/me/.claude/plugins/cache/a', '/home/me/.claude/plugins/cache/a'],
  ['/home/me', undefined],
  ['/home/me/x/..', undefined],
  ['/home/me/../other/a', undefined],
  ['relative', undefined],
])('Claude Code lists a plug-in in %s', (installPath, folder) => {
  expect(claudePluginFolder({ scope: 'user', installPath }, '/home/me')).toBe(folder)
  // The same folder is refused for a plug-in that was installed for a project.
  expect(claudePluginFolder({ scope: 'project', installPath }, '/home/me')).toBeUndefined()
})

test('what was found twice is listed once, as it was found last', () => {
  const found = (name: string, provider: string, scope: AgentResource['scope']) => ({
    path: `/${name}`,
    name,
    provider,
    scope,
  })
  // Agent and path make the key, without the scope: the second `b.md` replaces the first, while
  // `a.md` stays once for each agent.
  const listed = dedupeAgentResources([
    found('b.md', 'Codex', 'global'),
    found('a.md', 'Codex', 'global'),
    found('a.md', 'Antigravity', 'global'),
    found('b.md', 'Codex', 'workspace'),
  ])
  expect(listed.map(({ name, provider, scope }) => `${name} ${provider} ${scope}`)).toEqual([
    'a.md Antigravity global',
    'a.md Codex global',
    'b.md Codex workspace',
  ])
})
