import type { FoundText } from './site-report'

const MOST_MATCHES = 10_000
/** Closed parts that open for what is found in them. */
const FOLDED = "details:not([open]), [hidden='until-found' i]"
const STYLES = `
  ::highlight(quillfen-find) { background-color: #ffe58a; color: #111 }
  ::highlight(quillfen-find-active) { background-color: #ff9632; color: #111 }`

export interface Finder {
  /** Marks a text in the document. Empty text ends the search. */
  find(text: string): FoundText
  /** Brings one match into view. None of this document when there is no number. */
  show(match?: number): void
}

export function createFinder(): Finder {
  const style = new CSSStyleSheet()
  style.replaceSync(STYLES)
  let matches: Range[] = []
  let active: Range | undefined

  return {
    find(text) {
      // While the user types, the mark stays where it is for as long as the text matches there.
      const from = active
      matches = text === '' ? [] : findRanges(text)
      if (!document.adoptedStyleSheets.includes(style)) document.adoptedStyleSheets.push(style)
      mark('quillfen-find', matches)
      // Only a document with matches is told which one to show.
      if (matches.length === 0) mark('quillfen-find-active', [])
      const isFirst = (match: Range) => (from ? !isBefore(match, from) : isBelowTopEdge(match))
      return { matches: matches.length, first: Math.max(0, matches.findIndex(isFirst)) }
    },
    show(match = -1) {
      active = matches[match]
      mark('quillfen-find-active', active ? [active] : [])
      if (!active) return
      unfoldAround(active)
      const { top, bottom, left, right } = active.getBoundingClientRect()
      if (top < 0 || left < 0 || bottom > innerHeight || right > innerWidth || self !== self.top) {
        const behavior = 'instant'
        parentOf(active.startContainer)?.scrollIntoView({ behavior, block: 'center', inline: 'nearest' })
      }
      scrollAround(active)
    },
  }
}

function mark(name: string, ranges: readonly Range[]): void {
  CSS.highlights.delete(name)
  if (ranges.length === 0) return
  const highlight = new Highlight(...ranges)
  highlight.priority = name === 'quillfen-find' ? 0 : 1
  CSS.highlights.set(name, highlight)
}

/** As Chromium does when it finds something there. */
function unfoldAround(match: Range): void {
  let inner: Node = match.startContainer
  for (let around = parentOf(inner); around; inner = around, around = parentOf(around)) {
    // The heading of a closed part is always seen.
    if (!around.matches(FOLDED) || inner.nodeName === 'SUMMARY') continue
    if (around instanceof HTMLDetailsElement) around.open = true
    else {
      around.dispatchEvent(new Event('beforematch', { bubbles: true }))
      around.removeAttribute('hidden')
    }
  }
}

/** The elements around a match can be much larger than what is seen of them. */
function scrollAround(match: Range): void {
  for (let around = parentOf(match.startContainer); around; around = parentOf(around)) {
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
  const [node, otherNode] = [match.startContainer, other.startContainer]
  if (node === otherNode) return match.startOffset < other.startOffset
  return (placeOf(otherNode).compareDocumentPosition(placeOf(node)) & Node.DOCUMENT_POSITION_PRECEDING) !== 0
}

/** What stands for the node in the document itself. */
function placeOf(node: Node): Node {
  const root = node.getRootNode()
  return root instanceof ShadowRoot ? placeOf(root.host) : node
}

/** Also out of a web component. */
function parentOf(node: Node): Element | null {
  return node.parentElement ?? (node.parentNode instanceof ShadowRoot ? node.parentNode.host : null)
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
      // A web component shows only some of the texts within it.
      if (range.getClientRects().length > 0) ranges.push(range)
    }
  }
  return ranges
}

function* paragraphs(root: Node = document.body): Generator<Text[]> {
  const isShown = new Map<Element, boolean>()
  let block: Element | null = null
  let nodes: Text[] = []
  const walker = document.createTreeWalker(root, NodeFilter.SHOW_TEXT | NodeFilter.SHOW_ELEMENT)
  while (walker.nextNode()) {
    const node = walker.currentNode
    const component = node instanceof Element ? node.shadowRoot : null
    const parent = parentOf(node)!
    if (node instanceof Text && !isShown.has(parent)) isShown.set(parent, isTextShown(parent))
    const isText = node instanceof Text && isShown.get(parent)
    if (!isText && !component) continue
    const around = isText ? blockAround(parent) : null
    if (around !== block && nodes.length > 0) {
      yield nodes
      nodes = []
    }
    block = around
    if (isText) nodes.push(node)
    if (component) yield* paragraphs(component)
  }
  if (nodes.length > 0) yield nodes
}

function isTextShown(parent: Element): boolean {
  return parent.checkVisibility({ visibilityProperty: true }) || isFolded(parent)
}

function isFolded(element: Element): boolean {
  return element.closest(FOLDED) !== null && getComputedStyle(element).visibility === 'visible'
}

function blockAround(element: Element): Element {
  let block = element
  for (let around = parentOf(block); around; around = parentOf(block)) {
    if (!getComputedStyle(block).display.startsWith('inline')) break
    block = around
  }
  return block
}
