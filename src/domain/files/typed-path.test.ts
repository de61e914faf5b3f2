import { expect, test } from 'vitest'
import { resolveTypedPath } from './typed-path'

const EMPTY = 'Enter a file or folder path.'

test.each([
  ['docs//notes/', '/home/a/docs/notes'],
  [' /etc ', '/etc'],
  ['../b', '/home/a/../b'],
  ['//', '/'],
  ['~', '/home/$&'],
  ['~//x', '/home/$&/x'],
])('"%s" is %s', (text, path) => {
  expect(resolveTypedPath(text, '/home/a', '/home/$&')).toBe(path)
})

test.each([
  ['  ', EMPTY],
  ['a\0', EMPTY],
  ['~mina', "Use ~/ for this machine's home directory."],
])('%j is refused', (text, message) => {
  expect(() => resolveTypedPath(text, '/', '/')).toThrow(new Error(message))
})
