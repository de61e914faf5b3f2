import type { BoxSides, PressListeners } from '../../domain/browser-automation/page-command'
import { COLLECTION_MAX } from '../../domain/browser-automation/page-observation'
import {
  boxOf,
  composedParent,
  isAgentOwned,
  isEditingHost,
  isField,
  isFileInput,
  isFormField,
  isRendered,
} from './element-tests'
import { nameOf } from './element-text'
import { attributeOf, plain } from './plain-element'

const KNOWN_ROLES = new Set(
  `button link checkbox radio switch tab menuitem menuitemcheckbox menuitemradio option combobox textbox searchbox
  slider spinbutton listbox treeitem heading dialog alertdialog row gridcell columnheader rowheader cell img tabpanel
  menu alert status progressbar meter tooltip log`.split(/\s+/),
)
/** Roles of what an agent can read but not operate. */
const PASSIVE_ROLES = new Set(
  'heading img alert status log tooltip progressbar meter row cell tabpanel dialog alertdialog'.split(' '),
)
const OPERABLE_TAGS = new Set('a button input textarea select summary iframe'.split(' '))
const SEMANTIC_TAGS = new Set([...OPERABLE_TAGS, ...'h1 h2 h3 label video canvas'.split(' ')])

/** What can divide a page or say something about it. Most elements do neither. */
const NOTABLE = `body, form, header, nav, main, aside, footer, section, dialog, progress, h1, h2, h3, legend,
  [role], [aria-modal], [aria-busy], [aria-invalid], :user-invalid, :focus:invalid`

/** What a document consists of, in the order in which it is put together. */
export interface Walk {
  notable: readonly Element[]
  /** The places of controls and of what is notable. */
  order: ReadonlyMap<Element, number>
  fileInputs: readonly HTMLInputElement[]
  controls: readonly Element[]
  /** Controls that only look as if one could click them. */
  clickable: ReadonlySet<Element>
  isTruncated: boolean
}

export function walkDocument(pressListeners: PressListeners): Walk {
  const notable: Element[] = []
  const order = new Map<Element, number>()
  let place = 0
  const fileInputs: HTMLInputElement[] = []
  const collected: Element[] = []
  const clickable = new Set<Element>()
  const claimed = new Set<Element>()
  const listens = listeningTest(pressListeners)

  const visitChildren = (parent: ParentNode, isInsideOperable: boolean) => {
    for (let child = parent.firstElementChild; child; child = plain(child).nextElementSibling) {
      if (parent !== document.documentElement || !isAgentOwned(child)) visit(child, isInsideOperable)
    }
  }
  const visit = (element: Element, isInsideOperable: boolean) => {
    const members = plain(element)
    place += 1
    if (members.matches(NOTABLE)) {
      notable.push(element)
      order.set(element, place)
    }
    if (isFileInput(element)) {
      fileInputs.push(element)
      order.set(element, place)
    }
    if (collected.length < COLLECTION_MAX && collect(element, isInsideOperable)) order.set(element, place)
    if (beginsField(element)) return
    const isOperated = isInsideOperable || (claimed.has(element) && !clickable.has(element))
    if (members.shadowRoot) visitChildren(members.shadowRoot, isOperated)
    visitChildren(members, isOperated)
  }
  const collect = (element: Element, isInsideOperable: boolean): boolean => {
    if (isSemantic(element)) {
      if (!isRendered(element) && !isFileInput(element)) return false
      if (isOperable(element)) claimed.add(element)
    } else if (!isInsideOperable && looksClickable(element, listens)) {
      clickable.add(element)
      // A handle or symbol takes nothing from what it stands in.
      if (nameOf(element) !== '') claimed.add(element)
    } else return false
    collected.push(element)
    return true
  }

  visitChildren(document, false)
  const isTruncated = collected.length >= COLLECTION_MAX
  const containers = clickableContainers(claimed, clickable)
  for (const container of containers) clickable.delete(container)
  return {
    notable,
    order,
    fileInputs,
    controls: collected.filter(element => !containers.has(element)),
    clickable,
    isTruncated,
  }
}

/** The same as `isField` for an element that stands in none, but much quicker. */
function beginsField(element: Element): boolean {
  return (
    isFormField(element) ||
    ((plain(element).hasAttribute('contenteditable') || document.designMode === 'on') && isField(element))
  )
}

/** A card that holds a link, or a list whose items can be clicked, is no control beside them. */
function clickableContainers(claimed: ReadonlySet<Element>, clickable: ReadonlySet<Element>): Set<Element> {
  const containers = new Set<Element>()
  const visited = new Set<Element>()
  for (const control of claimed) {
    for (let outer = composedParent(control); outer && !visited.has(outer); outer = composedParent(outer)) {
      visited.add(outer)
      if (clickable.has(outer)) containers.add(outer)
    }
  }
  return containers
}

export function rolesOf(element: Element): string[] {
  return attributeOf(element, 'role')?.split(/\s+/).filter(Boolean) ?? []
}

function isSemantic(element: Element): boolean {
  const isEditable = plain(element).hasAttribute('contenteditable')
  if (isEditable && !isEditingHost(element)) return false
  const qualifies =
    isEditable ||
    (SEMANTIC_TAGS.has(element.localName) &&
      !(element instanceof HTMLInputElement && element.type === 'hidden')) ||
    (element.localName === 'img' && Boolean(attributeOf(element, 'alt')))
  return qualifies || rolesOf(element).some(role => KNOWN_ROLES.has(role))
}

export function isOperable(element: Element): boolean {
  return (
    OPERABLE_TAGS.has(element.localName) ||
    plain(element).hasAttribute('contenteditable') ||
    rolesOf(element).some(role => !PASSIVE_ROLES.has(role))
  )
}

/** Many pages make buttons of any element, or let it be dragged. */
function looksClickable(element: Element, listens: (element: Element) => boolean): boolean {
  if (!(element instanceof HTMLElement)) return false
  if (['html', 'body', 'option', 'optgroup'].includes(element.localName)) return false
  const isShown = showsUse(element)
  if (!isShown && !plain(element).hasAttribute('onclick') && !listens(element)) return false
  return isRendered(element) && (isShown || nameOf(element) !== '')
}

/** Also to whoever sees no name there, as at the handle of a slider. */
function showsUse(element: HTMLElement): boolean {
  const members = plain(element)
  if (members.hasAttribute('tabindex') && members.tabIndex >= 0) return true
  if (attributeOf(element, 'draggable') === 'true') return true
  const parent = composedParent(element)
  // Children take over the pointer of the element that it was meant for.
  return isOffered(element) && !(parent && isOffered(parent))
}

/** Whether the page shows that something can be done with it: no finger may scroll what follows it. */
function isOffered(element: Element): boolean {
  const { cursor, touchAction } = getComputedStyle(element)
  return ['pointer', 'grab', 'move'].includes(cursor) || touchAction === 'none'
}

/** Whether an element is one of those that listen for clicks, which only their boxes tell, or such a list's item. */
export function listeningTest({
  listeners = [],
  sorted = [],
}: PressListeners): (element: Element) => boolean {
  if (listeners.length === 0) return () => false
  const listening = new Set(listeners.map(sidesOf))
  const sorting = new Set(sorted.map(sidesOf))
  const halfViewport = (innerWidth * innerHeight) / 2
  const sides = (element: Element) => {
    const { x, y, width, height } = boxOf(element)
    return sidesOf([x, y, width, height])
  }
  /** What is that large listens for the page as a whole. */
  const isLarge = (element: Element) => {
    const { width, height } = boxOf(element)
    return width * height >= halfViewport
  }
  const standsInListening = (element: Element): boolean => {
    const parent = composedParent(element)
    return parent !== null && !isLarge(parent) && (listening.has(sides(parent)) || standsInListening(parent))
  }
  return element => {
    const parent = composedParent(element)
    if (parent && element.localName === 'li' && listening.has(sides(parent))) return true
    if (parent && sorting.has(sides(parent)) && isOneOfSeveral(element)) return true
    if (isItemWithData(element) && standsInListening(element)) return true
    // What fills its parent has the same box.
    return !isLarge(element) && listening.has(sides(element)) && !(parent && sides(parent) === sides(element))
  }
}

function sidesOf(box: BoxSides): string {
  return box.map(Math.round).join()
}

/** Frameworks listen for everything at the top of what they draw, which is no list. */
function isOneOfSeveral(element: Element): boolean {
  return neighboursOf(element).some(other => other.localName === element.localName)
}

/**
 * Whoever listens to a list or calendar as a whole learns from the data of its items which one was pressed. Parts of a
 * card are of different kinds, words of a text stand in its lines, and slides are described to screen readers.
 */
function isItemWithData(element: Element): boolean {
  const members = plain(element)
  if (!members.matches('[class]:not([class=""], [role], [aria-hidden=true])')) return false
  const data = members.getAttributeNames().filter(name => name.startsWith('data-'))
  if (data.length === 0) return false
  const isOtherItem = (other: Element) =>
    kindOf(other) === kindOf(element) &&
    data.some(
      name => plain(other).hasAttribute(name) && attributeOf(other, name) !== attributeOf(element, name),
    )
  // An item may be alone in its group.
  const groups = members.parentElement ? neighboursOf(members.parentElement) : []
  const others = [...neighboursOf(element), ...groups.flatMap(group => plain(group).lastElementChild ?? [])]
  return others.some(isOtherItem) && getComputedStyle(element).display !== 'inline'
}

function kindOf(element: Element): string {
  return `${element.localName}.${plain(element).classList[0]}`
}

function neighboursOf(element: Element): Element[] {
  const { previousElementSibling, nextElementSibling } = plain(element)
  return [previousElementSibling, nextElementSibling].filter(other => other !== null)
}
