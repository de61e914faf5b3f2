import {
  LanguageDescription,
  type LanguageSupport,
  StreamLanguage,
  type StreamParser,
} from '@codemirror/language'
import { languages } from '@codemirror/language-data'
import type { Extension } from '@codemirror/state'

/** Some languages that are read line by line take a time that grows with its cube, and the whole window would wait. */
const LONGEST_COLOURED_LINE = 500
/** How often a reader may look at one letter, as to change its mind about it. */
const MOST_LOOKS = 10

/** Textile's reader takes twice as long for each further parenthesis: 60 of them would hold up the window for good. */
const LANGUAGES = languages
  .filter(({ name }) => name !== 'Textile')
  .map(description =>
    LanguageDescription.of({
      ...description,
      load: async () => withSoundReader(await description.load()),
    }),
  )

const EXTRA_EDITOR_LANGUAGES = [
  LanguageDescription.of({
    name: 'Makefile',
    extensions: ['mk', 'mak'],
    filename: /^(?:GNUmakefile|[Mm]akefile)(?:\..*)?$/,
    load: () => LanguageDescription.matchLanguageName(LANGUAGES, 'Shell')!.load(),
  }),
  LanguageDescription.of({
    name: 'Markdown',
    extensions: ['md', 'markdown', 'mkd'],
    load: async () => (await import('./markdown-language')).markdownLanguage(),
  }),
  LanguageDescription.of({
    name: 'Terraform',
    extensions: ['tf', 'tfvars'],
    load: async () => (await import('codemirror-lang-hcl')).hcl(),
  }),
]

export function languageForFile(path: string): LanguageDescription | null {
  const name = path.split(/[/\\]/).at(-1)!
  return LanguageDescription.matchFilename([...EXTRA_EDITOR_LANGUAGES, ...LANGUAGES], name)
}

/** Never fails: without its language a file is plain text. */
export async function loadLanguageForFile(path: string): Promise<Extension[]> {
  const support = await languageForFile(path)
    ?.load()
    .catch(() => undefined)
  return support ? [support] : []
}

/** To the regular expressions of a reader a line ends there, and some would look for its end for ever. */
const LINE_ENDS = /[\r\u2028\u2029]/g

/**
 * Whatever a reader does wrong is to cost no more than colours: the editor would refuse what has just been typed, and go
 * on showing it. The types do not tell that a language has its reader here.
 */
function withSoundReader(support: LanguageSupport): LanguageSupport {
  if (support.language instanceof StreamLanguage) {
    const { streamParser } = support.language as unknown as { streamParser: StreamParser<unknown> }
    const { token } = streamParser
    streamParser.token = (line, state) => {
      if (line.string.length > LONGEST_COLOURED_LINE) {
        line.skipToEnd()
        return null
      }
      if (line.pos === 0) line.string = line.string.replace(LINE_ENDS, ' ')
      try {
        for (let looks = 0; looks < MOST_LOOKS; looks++) {
          const style = token(line, state)
          if (line.pos > line.start) return typeof style === 'string' ? style : null
        }
      } catch {}
      line.next()
      return null
    }
  }
  return support
}
