import type { LanguageSupport } from '@codemirror/language'
import { expect, test } from 'vitest'
import { languageForFile, loadLanguageForFile } from './editor-languages'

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

test('a letter that a language cannot read stays without colour, and the rest has its own', async () => {
  const [support] = (await loadLanguageForFile('/a/notes.ys')) as LanguageSupport[]
  const tree = support!.language.parser.parse('name: Müller "there"')
  expect(tree.topNode.lastChild?.from).toBe(13)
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
