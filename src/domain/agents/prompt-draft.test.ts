import { expect, test } from 'vitest'
import { textColumns } from '../terminals/cells'
import type { TerminalGrid } from '../terminals/grid'
import { EMPTY_PROMPT, isPromptEmpty, linesAfter, mayStandInShell, promptAfter } from './prompt-draft'

test.each([
  [['h', 'i'], true],
  [['hi\r'], false],
  [['sent\rnext'], true],
  [['hü', '\x7f', '\x7f'], false],
  [['one\n', 'x\x7f'], true],
  [['one\x1b\r'], true],
  [['gone\x03'], false],
  [['gone\x15'], false],
  [['kept\x1b[D\x15'], true],
  [['kept\x01', '\x7f\x7f\x7f\x7f'], true],
  [['gone\x1b[1;5D\x05\x15'], false],
  [['\x1b[200~one\rtwo\x1b[201~'], true],
  [['\x1b[200~one\r', 'two\x1b[201~', '\r'], false],
  [['\x1b[A'], true],
  [['gone\x15', '\x1f'], true],
  [['sent\r\x1f'], false],
  [['\x1bOA\x1bOA', '\x1bOB', '\r'], false],
  [['\x1b[A\x1bOB\x1b[I\x1b[<0;10;5M\x1b[M !!\x1b]11;rgb:0/0/0\x07\x1b'], false],
])('the keys %j leave something in the prompt: %s', (inputs, expected) => {
  expect(!isPromptEmpty(inputs.reduce(promptAfter, EMPTY_PROMPT))).toBe(expected)
})

test.each([
  ['rm -rf dist ', '$ rm -rf dist ', true],
  ['yls', '$ ls', true],
  ['cd sr\t', '$ cd src/', true],
  ['j\x1b[A', '$ make', true],
  ['long', '', true],
  ['y', '$ ', false],
  [' ', '$ ', false],
  ['jj\x1b[Aq', '日本 $ ', false],
  ['for i in 1 2; do\r', 'for> ', true],
  ['cat <<E\r', '> ', true],
  ['yes\r\x04', '$ ', false],
])('the keys %j may have come to a shell that shows %j: %s', (keys, text, expected) => {
  const cursor = { row: 0, column: textColumns(text) }
  const grid = {
    lines: [{ runs: [{ column: 0, text: `${text}  12:00` }] }],
    cursor,
  } as unknown as TerminalGrid
  expect(mayStandInShell(linesAfter(EMPTY_PROMPT, keys), grid)).toBe(expected)
})
