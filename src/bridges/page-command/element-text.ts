import { cachedForCommand } from './command-cache'
import {
  composedChildren,
  composedParent,
  isAgentOwned,
  isConcealed,
  isField,
  isFormField,
  isRendered,
} from './element-tests'
import { attributeOf, plain } from './plain-element'

const NAME_MAX = 180
const LINK_HINT_MAX = 80
const HIDDEN_TAGS = ['script', 'style', 'noscript', 'template']

/** What stands in fields is never read, and neither is what we have drawn ourselves. */
export function isUnreadable(element: Element): boolean {
  return HIDDEN_TAGS.includes(element.localName) || isField(element) || isAgentOwned(element)
}

const isInsideUnreadable: (element: Element) => boolean = cachedForCommand(element => {
  const parent = composedParent(element)
  return isUnreadable(element) || (parent !== null && isInsideUnreadable(parent))
})

/** Such as soft hyphens and signs of direction. Joiners and the like change how a character looks. */
const UNSEEN = /(?![\ufe0e\ufe0f\u200c\u200d])\p{DI}/gu

/** What a reader sees of a text, in one line. */
export function withSingleSpaces(text: string): string {
  return text.replace(UNSEEN, '').replace(/\s+/g, ' ')
}

/** Pages keep answers in hiding until they are true, such as thanks for what has been sent. */
export function shownTextOf(element: Element, limit: number): string {
  return textOf(element, limit, node => isUnreadable(node) || isConcealed(node))
}

/** What a reader sees of the page, piece by piece. */
export function readTexts(): string[] {
  return visibleTexts()
    .map(text => withSingleSpaces(text).trim())
    .filter(Boolean)
}

/** Many pages keep in hiding what they may have to say, and only let it appear. */
export function visibleTexts(): string[] {
  const texts: string[] = []
  const read = (node: Node, parent: Element) => {
    if (node instanceof Text) {
      if (isRendered(parent)) texts.push(node.data)
    } else if (node instanceof Element && !isUnreadable(node)) {
      const { display, visibility, opacity } = getComputedStyle(node)
      if (display === 'none' || visibility === 'hidden' || opacity === '0') return
      const box = display === 'contents' ? parent : node
      for (const child of composedChildren(node)) read(child, box)
    }
  }
  read(document.documentElement, document.documentElement)
  return texts
}

/** The text of an element as a reader would see it in one line, with what shows only at times. */
export function textOf(element: Element, limit: number, isLeftOut = isUnreadable): string {
  if (isInsideUnreadable(element)) return ''
  let text = ''
  let lastBlock: Element | null | undefined
  let hasBreak = false
  const read = (parent: Element) => {
    for (const node of composedChildren(parent)) {
      if (text.length >= limit) return
      if (node instanceof Text) {
        const block = blockAround(parent)
        const isApart = hasBreak || (lastBlock !== undefined && block !== lastBlock)
        const piece = withSingleSpaces(isApart ? ` ${node.data}` : node.data)
        // Spaces of the source must not use up the limit.
        text += text === '' || text.endsWith(' ') ? piece.trimStart() : piece
        lastBlock = block
        hasBreak = false
      } else if (node instanceof Element) {
        if (node.localName === 'br') hasBreak = true
        else if (!isLeftOut(node)) read(node)
      }
    }
  }
  read(element)
  return text.slice(0, limit).trimEnd()
}

const blockAround: (element: Element) => Element | null = cachedForCommand(element => {
  const { display } = getComputedStyle(element)
  if (!display.startsWith('inline') && display !== 'contents') return element
  const parent = composedParent(element)
  return parent && blockAround(parent)
})

/** The texts of the elements that an attribute names by their ids. */
function relatedText(element: Element, attribute: string): string {
  return joined(relatedElements(element, attribute).map(related => textOf(related, NAME_MAX)))
}

export function relatedElements(element: Element, attribute: string): Element[] {
  const ids = attributeOf(element, attribute)?.split(/\s+/).filter(Boolean) ?? []
  const tree = plain(element).getRootNode()
  if (!(tree instanceof Document || tree instanceof ShadowRoot)) return []
  return ids.flatMap(id => tree.getElementById(id) ?? [])
}

function labelTexts(element: Element): string {
  if (!isFormField(element) && !(element instanceof HTMLButtonElement)) return ''
  return joined([...(element.labels ?? [])].map(label => textOf(label, NAME_MAX)))
}

export const nameOf = cachedForCommand(element => {
  const attribute = (name: string) => tidy(attributeOf(element, name) ?? '')
  return (
    attribute('aria-label') ||
    tidy(relatedText(element, 'aria-labelledby')) ||
    attribute('alt') ||
    captionOf(element) ||
    textOf(element, NAME_MAX) ||
    tidy(labelTexts(element)) ||
    attribute('title') ||
    attribute('placeholder') ||
    attribute('aria-placeholder')
  )
})

/** Such a button has no other text. */
function captionOf(element: Element): string {
  const isButton = element instanceof HTMLInputElement && ['submit', 'button', 'reset'].includes(element.type)
  return isButton ? tidy(element.value) : ''
}

/** The name that an author has given to a part of the page. */
export function accessibleName(element: Element): string {
  return tidy(attributeOf(element, 'aria-label') ?? '') || relatedText(element, 'aria-labelledby')
}

export function descriptionOf(element: Element, ...attributes: string[]): string {
  const texts = attributes.map(attribute => relatedText(element, attribute))
  if (attributes.includes('aria-labelledby')) texts.push(labelTexts(element))
  return joined(texts)
}

/** Where a link leads that has no name. */
export function linkHint(element: Element): string {
  const address = attributeOf(element, 'href')
  if (!address || !URL.canParse(address, document.baseURI)) return ''
  const { origin, host, pathname, search } = new URL(address, document.baseURI)
  return (origin === location.origin ? pathname + search : host + pathname).slice(0, LINK_HINT_MAX)
}

function tidy(text: string): string {
  return withSingleSpaces(text).trim().slice(0, NAME_MAX)
}

function joined(texts: readonly string[]): string {
  return texts.filter(Boolean).join(' ')
}
