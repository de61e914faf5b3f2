import { LanguageDescription } from '@codemirror/language'
import { languages } from '@codemirror/language-data'
import type { Extension } from '@codemirror/state'

const EXTRA_EDITOR_LANGUAGES = [
  LanguageDescription.of({
    name: 'Makefile',
    extensions: ['mk', 'mak'],
    filename: /^(?:GNUmakefile|[Mm]akefile)(?:\..*)?$/,
    load: () => LanguageDescription.matchLanguageName(languages, 'Shell')!.load(),
  }),
  LanguageDescription.of({
    name: 'Terraform',
    extensions: ['tf', 'tfvars'],
    load: async () => (await import('codemirror-lang-hcl')).hcl(),
  }),
]

export function languageForFile(path: string): LanguageDescription | null {
  const name = path.split(/[/\\]/).at(-1)!
  return LanguageDescription.matchFilename([...EXTRA_EDITOR_LANGUAGES, ...languages], name)
}

/** Never fails: without its language a file is plain text. */
export async function loadLanguageForFile(path: string): Promise<Extension[]> {
  const support = await languageForFile(path)
    ?.load()
    .catch(() => undefined)
  return support ? [support] : []
}
