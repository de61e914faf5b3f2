/** Cuts a text to so many UTF-16 units, between two characters. */
export function cutText(text: string, longest: number): string {
  if (text.length <= longest) return text
  const firstLeftOut = new Intl.Segmenter().segment(text).containing(longest - 1)
  return `${text.slice(0, firstLeftOut?.index)}…`
}
