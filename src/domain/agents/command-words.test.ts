/*
 * Checks that a command's leading assignments and its program are read as a shell would.
 */
import { expect, test } from 'vitest'
import { readCommand } from './command-words'

// D=4 follows the program, so it is left out as an argument.
test.each([
  ['codex --model x', 'codex', {}],
  ['A=1 B="two words" C=~/c codex D=4', 'codex', { A: '1', B: 'two words', C: '/home/me/c' }],
  ['~/bin/claude', '/home/me/bin/claude', {}],
  ['"$HOME/My Tools"/pi', '/home/me/My Tools/pi', {}],
  ["'$HOME'/my\\ pi", '$HOME/my pi', {}],
  ['A=1', '', { A: '1' }],
])('%s starts %j', (command, program, variables) => {
  expect(readCommand(command, { HOME: '/home/me' })).toEqual({ program, variables })
})
