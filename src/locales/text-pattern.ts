import type { TextValues } from './text-key'

export type TextTag = 'code' | 'strong' | 'kbd' | 'link'

export interface TextPiece {
  /** The tag around the piece. */
  tag?: TextTag
  text: string
}

/** Puts each value in its place as it is. `{{name, number}}` writes a number as the locale does. */
export function fillText(pattern: string, values: TextValues | undefined, locale: string): string {
  if (!values) return pattern
  return pattern.replace(/\{\{(\w+)(, number)?\}\}/g, (placeholder, name: string, asNumber?: string) => {
    const value = values[name] ?? placeholder
    return asNumber ? value.toLocaleString(locale) : String(value)
  })
}

export function splitAtTags(pattern: string): TextPiece[] {
  // Three parts in turn: plain text, a tag, the text in it.
  const parts = pattern.split(/<(code|strong|kbd|link)>(.*?)<\/\1>/)
  return parts.flatMap((text, index) => {
    if (index % 3 === 1) return []
    return index % 3 === 0 ? { text } : { tag: parts[index - 1] as TextTag, text }
  })
}
