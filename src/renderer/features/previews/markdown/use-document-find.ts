/*
 * Ties a text search over a rendered document to its highlights and its scrolling. The search
 * yields DOM ranges; one effect paints them while the search is open, and another brings the
 * current one into view. New readings make a new search function, since the ranges found before
 * belong to what was rendered then.
 */
import { type RefObject, useCallback, useEffect } from 'react'
import type { FindControl } from '../../../kit/find/find-control'
import { type SearchFunction, useDataSearch } from '../../../kit/find/use-data-search'
import { useFindShortcut } from '../../../kit/find/use-find-shortcut'
import type { Reading } from '../../../kit/markdown/use-readings'
import { applyFindHighlights, scrollRangeIntoView } from './find-highlights'
import { searchDomText } from './search-dom-text'

/** Finds in a rendered document, and begins anew when another part of it has been read. */
export function useDocumentFind(
  rendered: RefObject<HTMLElement | null>,
  readings: readonly Reading[],
): { search: FindControl; focusRequest: number } {
  const search = useDataSearch(
    // biome-ignore lint/correctness/useExhaustiveDependencies: something else is rendered
    useCallback<SearchFunction<Range>>(
      (pattern, options) => searchDomText(rendered.current!, pattern, options),
      [rendered, readings],
    ),
  )
  const focusRequest = useFindShortcut(rendered, search)
  const { open, matches, current } = search
  // Undefined when nothing matches, and then nothing is scrolled to.
  const currentRange = matches[current]

  useEffect(() => {
    const container = rendered.current!
    applyFindHighlights(container, open ? matches : [], currentRange)
    // Takes the old highlights away before the next ones are painted, and when the document goes.
    return () => applyFindHighlights(container, [], undefined)
  }, [rendered, open, matches, currentRange])

  useEffect(() => {
    if (currentRange) scrollRangeIntoView(currentRange)
  }, [currentRange])

  return { search, focusRequest }
}
