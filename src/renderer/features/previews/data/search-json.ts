import { jsonPointerSegment, MAX_DATA_SEARCH_MATCHES } from '../../../../domain/previews/data-search'
import {
  isJsonContainer,
  type JsonContainer,
  type JsonValue,
  jsonText,
} from '../../../../domain/previews/json-tree'
import { SearchSlicer } from '../../../kit/find/search-slicer'
import type { SearchOptions, SearchResult } from '../../../kit/find/use-data-search'

/** To show a match, all around it opens. For many more, the window would stand still. */
const MOST_LEVELS = 500

/** A container that is being walked through. */
interface Walk {
  path: string
  /** None for a list, whose members are known by their numbers. */
  names: string[] | undefined
  members: JsonValue[]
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
  let isTooDeep = false
  const isMatch = (value: JsonValue, name: string) =>
    pattern.test(name) || (!isJsonContainer(value) && pattern.test(searchedText(value)))

  if (isJsonContainer(root)) way.push(walkInto(root, ''))
  else if (isMatch(root, '')) found.push('')
  for (let visited = 0; way.length > 0; visited++) {
    if (visited % 256 === 0) await slicer.pause()
    const walk = way.at(-1)!
    const { names, members, next } = walk
    if (next === members.length) {
      way.pop()
      continue
    }
    walk.next++
    const name = names ? names[next]! : String(next)
    const value = members[next]!
    const path = `${walk.path}/${jsonPointerSegment(name)}`
    if (isMatch(value, name)) {
      if (found.length === MAX_DATA_SEARCH_MATCHES) return { matches: found, truncated: true }
      found.push(path)
    }
    if (!isJsonContainer(value)) continue
    if (way.length < MOST_LEVELS) way.push(walkInto(value, path))
    else isTooDeep = true
  }
  return { matches: found, truncated: isTooDeep }
}

function walkInto(container: JsonContainer, path: string): Walk {
  if (Array.isArray(container)) return { path, names: undefined, members: container, next: 0 }
  return { path, names: Object.keys(container), members: Object.values(container), next: 0 }
}

function searchedText(value: JsonValue): string {
  return typeof value === 'string' ? value : jsonText(value)
}
