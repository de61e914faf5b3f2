/*
 * Checks the kind that `appKindOf` picks from a program's words, fallbacks included.
 */
import { expect, test } from 'vitest'
import { appKindOf } from './app-kind'

/**
 * In "npm run dev" the whole title is one word, of which the part before the first blank counts.
 */
const cases: [string[], string][] = [
  [['/usr/bin/nvim', 'a.ts'], 'neovim'],
  [['node', '/usr/lib/node_modules/npm/bin/npm-cli.js', 'test'], 'npm'],
  [['npm run dev'], 'npm'],
  [['node', '--inspect', '/project/node_modules/.bin/vite'], 'vite'],
  [['/usr/bin/python3.11', '/usr/bin/ranger'], 'ranger'],
  [['claude'], 'claude'],
  [['tmux', 'attach'], 'terminal'],
  [['python3'], 'shell'],
  [['sleep', '5'], 'shell'],
  [[], 'shell'],
]

test.each(cases)('%j is shown as %s', (words, kind) => {
  expect(appKindOf(words)).toBe(kind)
})
