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
  const spaced = locale === 'zh-Hans' ? joinChinese(pattern, values) : pattern
  return spaced.replace(
    /\{\{(\w+)(, number)?\}\}(?: \[(.+?)\|(.+?)\])?/g,
    (_, name: string, asNumber?: string, one?: string, more?: string) => {
      const value = values[name] ?? `{{${name}}}`
      const text = asNumber ? value.toLocaleString(locale) : String(value)
      if (one === undefined) return text
      return `${text} ${new Intl.PluralRules(locale).select(Number(value)) === 'one' ? one : more}`
    },
  )
}

/** In the texts a space parts Chinese from each value, which may be Chinese itself. */
function joinChinese(pattern: string, values: TextValues): string {
  return pattern
    .replace(/(?<=\p{Script=Han}) (?=\{\{(\w+)\}\})/gu, (space, name) =>
      /^\p{Script=Han}/u.test(String(values[name])) ? '' : space,
    )
    .replace(/(\{\{(\w+)\}\}) (?=\p{Script=Han})/gu, (spaced, placeholder, name) =>
      /\p{Script=Han}$/u.test(String(values[name])) ? placeholder : spaced,
    )
}

export function splitAtTags(pattern: string): TextPiece[] {
  // Three parts in turn: plain text, a tag, the text in it.
  const parts = pattern.split(/<(code|strong|kbd|link)>(.*?)<\/\1>/)
  return parts.flatMap((text, index) => {
    if (index % 3 === 1) return []
    return index % 3 === 0 ? { text } : { tag: parts[index - 1] as TextTag, text }
  })
}
