interface FoundRanges {
  matches: readonly Range[]
  current: Range | undefined
}

/** The page has one set of highlights for all rendered documents. */
const searchHighlightsByDocument = new Map<HTMLElement, FoundRanges>()

/** Marks the matches in the document, and takes its earlier marks away. */
export function applyFindHighlights(
  document: HTMLElement,
  matches: readonly Range[],
  current: Range | undefined,
): void {
  if (matches.length > 0) searchHighlightsByDocument.set(document, { matches, current })
  else if (!searchHighlightsByDocument.delete(document)) return
  const found = [...searchHighlightsByDocument.values()]
  const others = found.flatMap(({ matches, current }) => matches.filter(range => range !== current))
  CSS.highlights.set('quillfen-find', new Highlight(...others))
  CSS.highlights.set('quillfen-find-current', new Highlight(...found.flatMap(({ current }) => current ?? [])))
}

/** Scrolls only when the range is out of sight. */
export function scrollRangeIntoView(range: Range): void {
  let scroller = range.startContainer.parentElement
  while (scroller && scroller.scrollHeight <= scroller.clientHeight) scroller = scroller.parentElement
  if (!scroller) return
  const [found, view] = [range.getBoundingClientRect(), scroller.getBoundingClientRect()]
  if (found.top >= view.top && found.bottom <= view.bottom) return
  scroller.scrollTop += (found.top - view.top - view.height / 2) / scroller.currentCSSZoom
}
