import { splitSearchHighlights } from '../../../domain/previews/data-search'

/** The text with every match of the pattern marked. */
export function HighlightedText({ text, pattern }: { text: string; pattern: RegExp | null }) {
  return splitSearchHighlights(text, pattern).map((segment, index) =>
    // biome-ignore lint/suspicious/noArrayIndexKey: the segments have no state, and no names
    segment.match ? <mark key={index}>{segment.text}</mark> : segment.text,
  )
}
