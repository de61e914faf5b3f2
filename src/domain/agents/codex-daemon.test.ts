/*
 * Checks how the option against the background server is put into a launch command and taken out
 * again.
 */
import { expect, test } from 'vitest'
import { withCodexNoDaemon, withoutCodexNoDaemon } from './codex-daemon'

// Adding splits the command into words, so the three spaces before -a become one.
test.each([
  ['codex', 'codex --no-daemon'],
  ['FOO=1 codex --model x', 'FOO=1 codex --no-daemon --model x'],
  ['/opt/bin/codex   -a', '/opt/bin/codex --no-daemon -a'],
  ['codex resume --no-daemon', 'codex resume --no-daemon'],
  ['codex-wrapper', 'codex-wrapper'],
  ['npx codex', 'npx codex'],
  ['', ''],
])('"%s" starts without a background server as "%s"', (command, changed) => {
  expect(withCodexNoDaemon(command)).toBe(changed)
})

// Removing cuts the text itself, so both quoted spaces survive.
test.each([
  ['codex --no-daemon', 'codex'],
  ["FOO='a  b' npx codex --no-daemon --model x", "FOO='a  b' npx codex --model x"],
  ['codex --no-daemon-x', 'codex --no-daemon-x'],
])('"%s" joins the background server as "%s"', (command, changed) => {
  expect(withoutCodexNoDaemon(command)).toBe(changed)
})
