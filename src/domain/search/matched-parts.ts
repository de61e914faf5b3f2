import { comparableText } from '../comparable-text'

export interface TitlePart {
  text: string
  isMatch: boolean
}

/** A title in pieces, so that the words of a search stand out where they begin to be found. */
export function matchedParts(spelledTitle: string, text: string): TitlePart[] {
  const title = spelledTitle.normalize()
  const searched = comparableText(title)
  // Some letters become two.
  if (searched.length !== title.length) return [{ text: title, isMatch: false }]
  const isMatched = new Array<boolean>(title.length).fill(false)
  for (const term of comparableText(text).split(/\s+/).filter(Boolean)) {
    const at = searched.indexOf(term)
    if (at >= 0) isMatched.fill(true, at, at + term.length)
  }
  const parts: TitlePart[] = []
  for (const [index, isMatch] of isMatched.entries()) {
    const last = parts.at(-1)
    if (last?.isMatch === isMatch) last.text += title[index]
    else parts.push({ text: title[index]!, isMatch })
  }
  return parts
}
