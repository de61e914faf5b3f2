/*
 * Walks the text nodes of a rendered page and turns each match into a DOM range, pausing regularly
 * through the slicer.
 */
import { MAX_DATA_SEARCH_MATCHES } from '../../../../domain/previews/data-search'
import { SearchSlicer } from '../../../kit/find/search-slicer'
import type { SearchOptions, SearchResult } from '../../../kit/find/use-data-search'

/** Finds in one text node at a time: a match does not reach from plain into bold text. */
export async function searchDomText(
  container: HTMLElement,
  pattern: RegExp,
  { signal, found }: SearchOptions<Range>,
): Promise<SearchResult<Range>> {
  const slicer = new SearchSlicer(signal)
  // matchAll throws without the g flag; the pattern's own flags are replaced.
  const everywhere = new RegExp(pattern.source, 'giu')
  const texts = document.createTreeWalker(container, NodeFilter.SHOW_TEXT)
  for (let visited = 0; texts.nextNode(); visited++) {
    if (visited % 64 === 0) await slicer.pause()
    const node = texts.currentNode as Text
    for (const { index, 0: match } of node.data.matchAll(everywhere)) {
      // Checked before adding, so exactly the maximum number of matches is not reported as
      // truncated; only one more is.
      if (found.length === MAX_DATA_SEARCH_MATCHES) return { matches: found, truncated: true }
      const range = new Range()
      range.setStart(node, index)
      range.setEnd(node, index + match.length)
      // Fills the caller's own array, so matches are there before the search ends.
      found.push(range)
    }
  }
  return { matches: found, truncated: false }
}
