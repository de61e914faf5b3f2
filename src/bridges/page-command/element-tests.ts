import { AGENT_OWNED_PREFIX } from '../../domain/browser-automation/page-names'
import type { PageBox } from '../../domain/browser-automation/page-observation'
import { cachedForCommand } from './command-cache'
import { wasPassword } from './password-fields'
import { attributeOf, plain } from './plain-element'

/**
 * The parent as the page is put together: of what stands at the top of a shadow tree, its host, and of what a host
 * shows within that tree, the slot.
 */
export function composedParent(element: Element): Element | null {
  const { assignedSlot, parentNode, parentElement } = plain(element)
  return assignedSlot ?? (parentNode instanceof ShadowRoot ? parentNode.host : parentElement)
}

/** The other way round, with texts. What a host shows nowhere is not among them. */
export function composedChildren(parent: Element): Iterable<Node> {
  const shown = parent instanceof HTMLSlotElement ? parent.assignedNodes() : []
  const { shadowRoot, childNodes } = plain(parent)
  return shown.length > 0 ? shown : (shadowRoot?.childNodes ?? childNodes)
}

/** The nearest element that passes, the given one included. */
export function closestComposed(
  start: Element | null,
  passes: (element: Element) => boolean,
): Element | undefined {
  for (let element = start; element; element = composedParent(element)) if (passes(element)) return element
  return undefined
}

/** True for the element itself as well. */
export function composedContains(outer: Element, inner: Element): boolean {
  return closestComposed(inner, element => element === outer) !== undefined
}

/** In the viewport. */
export const boxOf = cachedForCommand((element): PageBox => {
  const { x, y, width, height } = plain(element).getBoundingClientRect()
  return { x, y, width, height }
})

/** Whether the element is drawn, be it within the viewport or not. What hears the keys for an editor may have no width. */
export const isRendered = cachedForCommand(element => {
  const { width, height } = boxOf(element)
  const hasSize = height > 0 && (width > 0 || hasEditContext(element))
  return hasSize && isVisible(element)
})

/** What is folded away keeps its size. */
function isVisible(element: Element): boolean {
  return plain(element).checkVisibility({ visibilityProperty: true })
}

/** Whether nothing of what stands in the element can be seen. Some have no box, and only hold others. */
export function isConcealed(element: Element): boolean {
  return !isVisible(element) && getComputedStyle(element).display !== 'contents'
}

function hasEditContext(element: Element): boolean {
  return element instanceof HTMLElement && Boolean(element.editContext)
}

const NARROWEST_LETTER = 4

/** Editors of code often hear their keys in a field that nobody sees, and which holds at most a part of their text. */
export function drawsItsText(element: Element): boolean {
  if (element.localName !== 'textarea') return hasEditContext(element)
  const { left, top, width, height } = element.getBoundingClientRect()
  if (width < NARROWEST_LETTER || getComputedStyle(element).opacity === '0') return true
  const [x, y] = [left + width / 2, top + height / 2]
  const isInView = x >= 0 && y >= 0 && x < innerWidth && y < innerHeight
  const tree = element.getRootNode() as Document | ShadowRoot
  return isInView && !tree.elementsFromPoint(x, y).includes(element)
}

export function isFormField(
  element: Element,
): element is HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement {
  return ['input', 'textarea', 'select'].includes(element.localName) && element instanceof HTMLElement
}

/** Agents also name a field by the label beside it. */
export function labelled(element: Element): Element {
  return (element instanceof HTMLLabelElement && element.control) || element
}

/** A checkbox or radio button of Chromium's own. */
export function isBox(element: Element): element is HTMLInputElement {
  return element instanceof HTMLInputElement && ['checkbox', 'radio'].includes(element.type)
}

/** What pages tell of such a box often never changes. Where they give it a role, some keep only that true. */
export function checkedState(element: Element): string | null {
  const told = attributeOf(element, 'aria-checked')
  if (!isBox(element)) return told
  return (attributeOf(element, 'role') && told) || String(element.checked)
}

/** What holds a text or choice of the user's, and everything inside an editable region. */
export function isField(element: Element): boolean {
  return isFormField(element) || isInEditable(element)
}

function isInEditable(element: Element | null): boolean {
  return element instanceof HTMLElement && plain(element).isContentEditable
}

/** The outermost element of an editable region. */
export function isEditingHost(element: Element): boolean {
  return isInEditable(element) && !isInEditable(plain(element).parentElement)
}

export function isFileInput(element: Element): element is HTMLInputElement {
  return element.localName === 'input' && (element as HTMLInputElement).type === 'file'
}

const SECRET_PURPOSES = ['one-time-code', 'cc-number', 'cc-csc', 'cc-exp', 'cc-exp-month', 'cc-exp-year']

/** Passwords, codes and card details are the user's alone. */
export function isSensitive(element: Element): boolean {
  if (!(element instanceof HTMLInputElement)) return false
  if (wasPassword(element)) return true
  const purposes = (attributeOf(element, 'autocomplete') ?? '').toLowerCase().split(/\s+/)
  // Many lists call their search field so, to keep browsers from covering them with suggestions.
  const isSearch = attributeOf(element, 'role') === 'combobox'
  return purposes.some(
    purpose => (purpose.includes('password') && !isSearch) || SECRET_PURPOSES.includes(purpose),
  )
}

/** Whether we have drawn the element into the page ourselves. Such elements stand directly in its root. */
export function isAgentOwned(element: Element): boolean {
  const parent = plain(element).parentNode
  if (parent && parent !== document.documentElement) return false
  return plain(element)
    .getAttributeNames()
    .some(name => name.startsWith(AGENT_OWNED_PREFIX))
}

export function isOwned(element: Element): boolean {
  return closestComposed(element, isAgentOwned) !== undefined
}

export function isDisabled(element: Element): boolean {
  return plain(element).matches(':disabled') || attributeOf(element, 'aria-disabled') === 'true'
}

/** The document, and every open shadow root in it. */
export function openTrees(root: Document | ShadowRoot = document): (Document | ShadowRoot)[] {
  const inner = [...root.querySelectorAll('*')].flatMap(element => plain(element).shadowRoot ?? [])
  return [root, ...inner.filter(({ host }) => !isOwned(host)).flatMap(openTrees)]
}

/** The element that has the keyboard, also inside open shadow roots. A frame without it has none. */
export function focusedElement(isFrame: boolean): Element | undefined {
  if (isFrame && !document.hasFocus()) return undefined
  let focused = document.activeElement
  while (focused?.shadowRoot?.activeElement) focused = focused.shadowRoot.activeElement
  return focused ?? undefined
}

/** The topmost element at a point of the viewport, also inside open shadow roots. */
export function elementAt(x: number, y: number): Element | null {
  let element = document.elementFromPoint(x, y)
  for (;;) {
    const tree = element?.shadowRoot
    // For a text of its host, a tree names the host before the part that shows it.
    const inner = tree?.elementsFromPoint(x, y).find(hit => plain(hit).getRootNode() === tree)
    if (!inner) return element
    element = inner
  }
}
