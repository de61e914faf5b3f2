import type { TextValues } from './text-key'

export type TextTag = 'code' | 'strong' | 'kbd' | 'link'

export interface TextPiece {
  /** The tag around the piece. */
  tag?: TextTag
  text: string
}

/**
 * Puts each value in its place as it is. `{{name, number}}` writes a number as the locale does, and `[file|files]` after
 * a number is the word that goes with it.
 */
export function fillText(pattern: string, values: TextValues | undefined, locale: string): string {
  if (!values) return pattern
  return spacedFor(values, pattern, locale).replace(
    /\{\{(\w+)(, number)?\}\}(?: \[(.+?)\|(.+?)\])?/g,
    (_, name: string, asNumber?: string, one?: string, more?: string) => {
      const value = values[name] ?? `{{${name}}}`
      const text = asNumber ? value.toLocaleString(locale) : String(value)
      if (one === undefined) return text
      return `${text} ${new Intl.PluralRules(locale).select(Number(value)) === 'one' ? one : more}`
    },
  )
}

/** In Chinese texts a space parts each value from the words around it. There is none if the value is Chinese, too. */
function spacedFor(values: TextValues, pattern: string, locale: string): string {
  if (locale !== 'zh-Hans') return pattern
  return pattern
    .replace(/(?<=\p{Script=Han}) (?=(?:<\w+>)?\{\{(\w+)\}\})/gu, (space, name) =>
      /^\p{Script=Han}/u.test(String(values[name])) ? '' : space,
    )
    .replace(/(\{\{(\w+)\}\}(?:<\/\w+>)?) (?=\p{Script=Han})/gu, (spaced, placeholder, name) =>
      /\p{Script=Han}$/u.test(String(values[name])) ? placeholder : spaced,
    )
}

/** The same in pieces. No value is read as a tag. */
export function fillPieces(pattern: string, values: TextValues | undefined, locale: string): TextPiece[] {
  const spaced = values ? spacedFor(values, pattern, locale) : pattern
  return splitAtTags(spaced).map(({ tag, text }) => ({ tag, text: fillText(text, values, locale) }))
}

function splitAtTags(pattern: string): TextPiece[] {
  // Three parts in turn: plain text, a tag, the text in it.
  const parts = pattern.split(/<(code|strong|kbd|link)>(.*?)<\/\1>/)
  return parts.flatMap((text, index) => {
    if (index % 3 === 1) return []
    return index % 3 === 0 ? { text } : { tag: parts[index - 1] as TextTag, text }
  })
}
