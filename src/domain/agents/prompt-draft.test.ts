import { expect, test } from 'vitest'
import { EMPTY_PROMPT, isPromptEmpty, promptAfter } from './prompt-draft'

test.each([
  [['h', 'i'], true],
  [['hi\r'], false],
  [['sent\rnext'], true],
  [['hü', '\x7f', '\x7f'], false],
  [['one\n', 'x\x7f'], true],
  [['one\x1b\r'], true],
  [['gone\x03'], false],
  [['gone\x15'], false],
  [['\x1b[200~one\rtwo\x1b[201~'], true],
  [['\x1b[200~one\r', 'two\x1b[201~', '\r'], false],
  [['\x1b[A'], true],
  [['\x1bOA\x1bOA', '\x1bOB', '\r'], false],
  [['\x1b[A\x1bOB\x1b[I\x1b[<0;10;5M\x1b[M !!\x1b]11;rgb:0/0/0\x07\x1b'], false],
])('the keys %j leave something in the prompt: %s', (inputs, expected) => {
  expect(!isPromptEmpty(inputs.reduce(promptAfter, EMPTY_PROMPT))).toBe(expected)
})
