/*
 * Checks that the last part of a path picks the language, and that text a reader cannot handle
 * costs colours rather than a failure or an endless wait. The later tests parse directly and look
 * at where the last node of the tree begins.
 */
import type { LanguageSupport } from '@codemirror/language'
import { expect, test } from 'vitest'
import { languageForFile, loadLanguageForFile } from './editor-languages'

// `/a.ts/notes` has no language, since the ending of a folder must not count.
test.each([
  ['/a/Makefile.am', 'Makefile'],
  ['C:\\a\\GNUmakefile', 'Makefile'],
  ['/a/main.tf', 'Terraform'],
  ['workflow.yaml', 'YAML'],
  ['/a.ts/notes', undefined],
  ['README.textile', undefined],
])('%s is written in %s', async (path, name) => {
  expect(languageForFile(path)?.name).toBe(name)
  expect(await loadLanguageForFile(path)).toHaveLength(name ? 1 : 0)
})

// The number is the offset of the quote before `there`: `name: Müller ` is 13 characters long, so
// colours resume at 13.
test.each([
  ['notes.ys', 'name: Müller "there"', 13],
  ['start.s', 'call constructor\n"there"', 17],
  ['Cargo.toml', 'name = "\u2028A"\nkey = "there"', 18],
])('in %s, what its language cannot read stays without colour', async (name, text, coloured) => {
  const [support] = (await loadLanguageForFile(`/a/${name}`)) as LanguageSupport[]
  expect(support!.language.parser.parse(text).topNode.lastChild?.from).toBe(coloured)
})

test.each([
  ['CMakeLists.txt', 'a', '"a"'],
  ['README.md', '- ', '# a'],
  ['README.md', 'a\n[a](', '\n# a'],
])('in %s, %j a million times stays without colours, and what follows has them', async (name, part, next) => {
  const [support] = (await loadLanguageForFile(`/a/${name}`)) as LanguageSupport[]
  const text = `${part.repeat(1_000_000)}\n${next}`
  const tree = support!.language.parser.parse(text)
  expect(tree.topNode.lastChild?.from).toBe(text.length - next.trim().length)
})
