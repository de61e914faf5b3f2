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
