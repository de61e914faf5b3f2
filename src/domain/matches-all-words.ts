/** In any order and letter case. An empty query matches every text. */
export function matchesAllWords(text: string, query: string): boolean {
  const lowered = text.toLowerCase()
  return query
    .toLowerCase()
    .split(/\s+/)
    .every(word => lowered.includes(word))
}
