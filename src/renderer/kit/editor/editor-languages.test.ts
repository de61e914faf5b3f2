import type { LanguageSupport } from '@codemirror/language'
import { expect, test } from 'vitest'
import { languageForFile, loadLanguageForFile } from './editor-languages'

test.each([
  ['/a/Makefile.am', 'Makefile'],
  ['C:\\a\\GNUmakefile', 'Makefile'],
  ['/a/main.tf', 'Terraform'],
  ['workflow.yaml', 'YAML'],
  ['/a.ts/notes', undefined],
])('%s is written in %s', async (path, name) => {
  expect(languageForFile(path)?.name).toBe(name)
  expect(await loadLanguageForFile(path)).toHaveLength(name ? 1 : 0)
})

test('a line that would take hours stays without colours, and the next one has them', async () => {
  const [support] = (await loadLanguageForFile('/a/CMakeLists.txt')) as LanguageSupport[]
  const line = 'a'.repeat(1_000_000)
  const tree = support!.language.parser.parse(`${line}\nproject(a)`)
  expect(tree.topNode.firstChild?.from).toBe(line.length + 1)
})
