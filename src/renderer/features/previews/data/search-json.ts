import { jsonPointerSegment, MAX_DATA_SEARCH_MATCHES } from '../../../../domain/previews/data-search'
import {
  isJsonContainer,
  type JsonContainer,
  type JsonValue,
  jsonText,
  memberCount,
  memberName,
  memberValue,
} from '../../../../domain/previews/json-tree'
import { SearchSlicer } from '../../../kit/find/search-slicer'
import type { SearchOptions, SearchResult } from '../../../kit/find/use-data-search'

interface Walk {
  container: JsonContainer
  path: string
  /** The next member to look at. */
  next: number
}

/** Finds names and values in the order of the tree, in open and closed containers alike. Gives JSON Pointers. */
export async function searchJson(
  root: JsonValue,
  pattern: RegExp,
  { signal, found }: Pick<SearchOptions<string>, 'signal' | 'found'>,
): Promise<SearchResult<string>> {
  const slicer = new SearchSlicer(signal)
  const way: Walk[] = []
  const isMatch = (value: JsonValue, name: string) =>
    pattern.test(name) || (!isJsonContainer(value) && pattern.test(searchedText(value)))

  if (isJsonContainer(root)) way.push({ container: root, path: '', next: 0 })
  else if (isMatch(root, '')) found.push('')
  for (let visited = 0; way.length > 0; visited++) {
    if (visited % 256 === 0) await slicer.pause()
    const walk = way.at(-1)!
    const { container, next } = walk
    if (next === memberCount(container)) {
      way.pop()
      continue
    }
    walk.next++
    const name = memberName(container, next)
    const value = memberValue(container, next)!
    const path = `${walk.path}/${jsonPointerSegment(name)}`
    if (isMatch(value, name)) {
      if (found.length === MAX_DATA_SEARCH_MATCHES) return { matches: found, truncated: true }
      found.push(path)
    }
    if (isJsonContainer(value)) way.push({ container: value, path, next: 0 })
  }
  return { matches: found, truncated: false }
}

function searchedText(value: JsonValue): string {
  return typeof value === 'string' ? value : jsonText(value)
}
