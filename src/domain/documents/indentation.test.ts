/*
 * Checks which unit of indentation is found in small texts, and which one the file's name gives
 * when no line is indented.
 */
import { expect, test } from 'vitest'
import { indentationOf } from './indentation'

const lines = (...texts: string[]) => texts.join('\n')

// In the sixth case both units count twice: the line with two tabs matches nothing, and the step
// back to "}" counts as two blanks again. The tab wins because it was met first and the sort is
// stable.
test.each<[name: string, text: string, unit: string]>([
  ['a.py', lines('def f():', '    if x:', '        return 1', '', 'def g():', '    pass'), '    '],
  ['a.ts', lines('function f() {', '  if (x) {', '    g()', '  }', '}'), '  '],
  ['a.ts', lines('/**', ' * A comment.', ' */', 'function f() {', '    g()', '}'), '    '],
  ['a.py', lines('def f():', '  return 1'), '  '],
  ['a.ts', lines('function f() {', '\tg()', '}'), '\t'],
  ['a.ts', lines('a {', '\tb {', '\t\tc', '\t}', '  d', '}'), '\t'],
  ['Makefile', 'all: a\n', '\t'],
  ['main.go', '', '\t'],
  ['rows.tsv', 'a\tb\n  c\td', '\t'],
  ['new.py', '', '    '],
  ['new.css', '', '  '],
])('%s with %j is indented by %j', (name, text, unit) => {
  expect(indentationOf(text, name)).toBe(unit)
})
