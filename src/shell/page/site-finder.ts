const MOST_MATCHES = 10_000
const STYLES = `
  ::highlight(quillfen-find) { background-color: #ffe58a; color: #111 }
  ::highlight(quillfen-find-active) { background-color: #ff9632; color: #111 }`

/** Marks a text in the document. Empty text ends the search. */
export type FindText = (text: string, backwards: boolean, next: boolean) => void

export function createFinder(report: (match: number, matches: number) => void): FindText {
  const style = new CSSStyleSheet()
  style.replaceSync(STYLES)
  let matches: Range[] = []
  let active = 0

  return (text, backwards, next) => {
    if (next && matches.length > 0) {
      active = (active + (backwards ? -1 : 1) + matches.length) % matches.length
    } else {
      // While the user types, the mark stays where it is for as long as the text matches there.
      const from = matches[active]
      matches = text === '' ? [] : findRanges(text)
      active = Math.max(
        0,
        matches.findIndex(match => (from ? !isBefore(match, from) : isBelowTopEdge(match))),
      )
    }
    mark()
    if (text !== '') report(matches.length === 0 ? 0 : active + 1, matches.length)
  }

  function mark(): void {
    const shown = matches[active]
    if (!document.adoptedStyleSheets.includes(style)) document.adoptedStyleSheets.push(style)
    CSS.highlights.delete('quillfen-find')
    CSS.highlights.delete('quillfen-find-active')
    if (!shown) return
    const top = new Highlight(shown)
    top.priority = 1
    CSS.highlights.set('quillfen-find', new Highlight(...matches))
    CSS.highlights.set('quillfen-find-active', top)
    const { top: upper, bottom, left, right } = shown.getBoundingClientRect()
    if (upper < 0 || left < 0 || bottom > innerHeight || right > innerWidth) {
      const behavior = 'instant'
      shown.startContainer.parentElement?.scrollIntoView({ behavior, block: 'center', inline: 'nearest' })
    }
    scrollAround(shown)
  }
}

/** The elements around a match can be much larger than what is seen of them. */
function scrollAround(match: Range): void {
  for (let around = match.startContainer.parentElement; around; around = around.parentElement) {
    const { x, y, width, height } = match.getBoundingClientRect()
    const isPage = around === document.scrollingElement
    const seen = isPage ? new DOMRect(0, 0, innerWidth, innerHeight) : around.getBoundingClientRect()
    const left = x + width / 2 - (seen.x + seen.width / 2)
    const top = y + height / 2 - (seen.y + seen.height / 2)
    around.scrollBy({
      behavior: 'instant',
      left: Math.abs(left) > seen.width / 2 ? left : 0,
      top: Math.abs(top) > seen.height / 2 ? top : 0,
    })
    // The page moves under it in vain.
    if (getComputedStyle(around).position === 'fixed') return
  }
}

function isBefore(match: Range, other: Range): boolean {
  return match.compareBoundaryPoints(Range.START_TO_START, other) < 0
}

function isBelowTopEdge(match: Range): boolean {
  return match.getBoundingClientRect().bottom > 0
}

/** A match may go through several elements of one line of text, but not from one paragraph into the next. */
function findRanges(text: string): Range[] {
  const words = text
    .trim()
    .split(/\s+/)
    .map(word => word.replace(/[\\^$.*+?()[\]{}|/]/g, '\\$&'))
  const wanted = new RegExp(words.join('\\s+'), 'giu')
  const ranges: Range[] = []
  for (const nodes of paragraphs()) {
    const starts: number[] = []
    let whole = ''
    for (const { data } of nodes) {
      starts.push(whole.length)
      whole += data
    }
    for (const { 0: found, index } of whole.matchAll(wanted)) {
      if (found === '' || ranges.length === MOST_MATCHES) return ranges
      const range = new Range()
      const place = (offset: number) => starts.findLastIndex(start => start <= offset)
      const first = place(index)
      const last = place(index + found.length - 1)
      range.setStart(nodes[first]!, index - starts[first]!)
      range.setEnd(nodes[last]!, index + found.length - starts[last]!)
      ranges.push(range)
    }
  }
  return ranges
}

function* paragraphs(): Generator<Text[]> {
  const isShown = new Map<Element, boolean>()
  let block: Element | null = null
  let nodes: Text[] = []
  const walker = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT)
  while (walker.nextNode()) {
    const node = walker.currentNode as Text
    const parent = node.parentElement!
    if (!isShown.has(parent)) isShown.set(parent, parent.checkVisibility({ visibilityProperty: true }))
    if (!isShown.get(parent)) continue
    const around = blockAround(parent)
    if (around !== block && nodes.length > 0) {
      yield nodes
      nodes = []
    }
    block = around
    nodes.push(node)
  }
  if (nodes.length > 0) yield nodes
}

function blockAround(element: Element): Element {
  let block = element
  while (block.parentElement && getComputedStyle(block).display.startsWith('inline')) {
    block = block.parentElement
  }
  return block
}
