import { comparableText } from './comparable-text'

/** In any order and letter case. An empty query matches every text. */
export function matchesAllWords(text: string, query: string): boolean {
  const searched = comparableText(text)
  return comparableText(query)
    .split(/\s+/)
    .every(word => searched.includes(word))
}
