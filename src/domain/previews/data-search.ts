/** The most that one search collects. A query that is everywhere must not fill the memory. */
export const MAX_DATA_SEARCH_MATCHES = 10_000

/** Rows of data, without the heading. Both numbers start at 0. */
export interface TableMatch {
  row: number
  column: number
}

export interface TextSegment {
  text: string
  match: boolean
}

/** Finds the query as it is written, in any letter case. None for a query that is only blanks. */
export function dataSearchPattern(query: string): RegExp | null {
  return query.trim() === '' ? null : new RegExp(query.replace(/[.*+?^${}()|[\]\\]/g, '\\$&'), 'iu')
}

/** Parts the text at every match. An empty text has one empty part. */
export function splitSearchHighlights(text: string, pattern: RegExp | null): TextSegment[] {
  if (!pattern) return [{ text, match: false }]
  // The matches are every second part.
  const parts = text.split(new RegExp(`(${pattern.source})`, 'iu'))
  const segments = parts.map((part, index) => ({ text: part, match: index % 2 === 1 }))
  return segments.filter((segment, index) => segment.text !== '' || (index === 0 && parts.length === 1))
}

/** One key in a JSON Pointer. */
export function jsonPointerSegment(key: string): string {
  return key.replaceAll('~', '~0').replaceAll('/', '~1')
}

/** The pointers of all containers around a node, from the outermost. */
export function jsonAncestorPaths(path: string): string[] {
  const keys = path.split('/').slice(1)
  return keys.map((_, depth) => ['', ...keys.slice(0, depth)].join('/'))
}
