import { markdown } from '@codemirror/lang-markdown'
import type { LanguageSupport } from '@codemirror/language'

/** A paragraph is read in one piece, in a time that grows with the square of its length, and the whole window would wait. */
const LONGEST_COLOURED = 5000

/** Leaves the colours out of longer paragraphs, and of longer lines, which could begin thousands of nested lists. */
export function markdownLanguage(): LanguageSupport {
  return markdown({
    extensions: {
      parseInline: [
        {
          name: 'LongParagraph',
          before: 'Escape',
          parse: ({ text, end }) => (text.length > LONGEST_COLOURED ? end : -1),
        },
      ],
      parseBlock: [
        {
          name: 'LongLine',
          before: 'IndentedCode',
          parse(document, { text }) {
            if (text.length <= LONGEST_COLOURED) return false
            document.nextLine()
            return true
          },
        },
      ],
    },
  })
}
