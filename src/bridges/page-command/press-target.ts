import type { PageCommand, PressListeners } from '../../domain/browser-automation/page-command'
import { aimAt } from './aim'
import { resolve } from './document-state'
import {
  boxOf,
  closestComposed,
  composedChildren,
  composedContains,
  composedParent,
  drawsItsText,
  elementAt,
  isDisabled,
  isFormField,
  isRendered,
} from './element-tests'
import { nameOf } from './element-text'
import { hasOtherEntry } from './list-entries'
import { isOperable, listeningTest } from './walk'

export const NOT_AVAILABLE = 'Element is not available for interaction.'
const CONTROL = 'a, button, label, input, select, textarea'
/** What an element says of itself comes before all that it holds. */
const FIRST_TEXTS = 8

export interface PagePoint {
  x: number
  y: number
}

/** Where to press an element, in the viewport. */
export function pressTarget({ ref, scroll, ...listeners }: PageCommand): PagePoint {
  const element = usableElement(ref)
  if (scroll === false) requireSame(element)
  else bringForUse(element, scroll === 'nearest')
  const point = uncoveredPlace(element, listeners)
  if (!point) throw new Error('Element is covered. Inspect the page again.')
  aimAt(element, point.x, point.y)
  return point
}

/** What is in view stays there if it can. Anything else comes to the middle, or no farther than it has to. */
export function bringForUse(element: Element, isNearEnough = false): void {
  requireSame(element)
  const earlier = element.getBoundingClientRect()
  const hasMoved = () => {
    const { x, y } = element.getBoundingClientRect()
    return x !== earlier.x || y !== earlier.y
  }
  bringIntoView(element, 'nearest')
  if ((hasMoved() && !isNearEnough) || !uncoveredPlace(element)) bringIntoView(element)
}

export function requireSame(element: Element): void {
  if (hasOtherEntry(element)) throw new Error('Something else stands there now. Inspect the page again.')
}

function uncoveredPlace(element: Element, listeners: PressListeners = {}): PagePoint | undefined {
  const places = placesIn(element)
  const listens = listeningTest(listeners)
  /** Another control in the element may be all that the element is there for, and then says the same. */
  const isOther = (around: Element) =>
    (isOperable(around) || listens(around)) && nameOf(around) !== nameOf(element)
  const hitsNoOther = ({ x, y }: PagePoint) =>
    closestComposed(elementAt(x, y), around => around === element || isOther(around)) === element
  return (
    places.find(hitsNoOther) ??
    placesBeside(element, isOther).find(hitsNoOther) ??
    places.find(place => hitAt(place, element)) ??
    places.find(place => isFormField(element) && showsField(elementAt(place.x, place.y), element)) ??
    places.find(place => drawsItsText(element) && hitAt(place, editorAround(element))) ??
    placeInLabel(element)
  )
}

/** The middle of the whole, and of each line of what runs over several. */
function placesIn(element: Element): PagePoint[] {
  return [element.getBoundingClientRect(), ...element.getClientRects()].map(placeIn)
}

/** Rows have buttons in their middle, and folders in a tree what they hold. */
function placesBeside(element: Element, isOther: (around: Element) => boolean): PagePoint[] {
  const texts = [...textsOf(element, isOther)].slice(0, FIRST_TEXTS).map(text => {
    const range = new Range()
    range.selectNode(text)
    return range.getBoundingClientRect()
  })
  const { x, y, width, height } = element.getBoundingClientRect()
  const sides = [x, x + width / 2].map(left => new DOMRect(left, y, width / 2, height))
  return [...texts, ...sides].map(placeIn)
}

/** Only its own, and none of another control in it. */
function* textsOf(element: Element, isOther: (around: Element) => boolean): Generator<Text, void> {
  for (const part of composedChildren(element)) {
    if (part instanceof Text && part.data.trim() !== '') yield part
    else if (part instanceof Element && !isOther(part)) yield* textsOf(part, isOther)
  }
}

function placeIn(box: DOMRect): PagePoint {
  const { x, y } = middleOf(box)
  return { x: clamped(x, innerWidth), y: clamped(y, innerHeight) }
}

function hitAt({ x, y }: PagePoint, element: Element): Element | undefined {
  const hit = elementAt(x, y)
  return hit && composedContains(element, hit) ? hit : undefined
}

/** What lies over a field in the same small box is drawn for it, such as the choice of a list or the handle of a slider. */
function showsField(hit: Element | null, field: Element): boolean {
  const box = closestComposed(hit, outer => composedContains(outer, field))
  const isSmall = box && boxOf(box).height < 2 * boxOf(field).height
  return isSmall === true && closestComposed(hit, around => around === box || around.matches(CONTROL)) === box
}

/** The nearest element in which there is room for what the field shows. */
function editorAround(field: Element): Element {
  const hasRoom = (outer: Element) => boxOf(outer).height >= boxOf(field).height
  return closestComposed(composedParent(field), hasRoom) ?? field
}

/**
 * Fields and buttons often lie unseen behind what is drawn for them, and their labels lead there. A link in one leads
 * elsewhere.
 */
function placeInLabel(element: Element): PagePoint | undefined {
  const isLabelled = element instanceof HTMLInputElement || element instanceof HTMLButtonElement
  const labels = isLabelled && element.type !== 'file' ? [...(element.labels ?? [])] : []
  const leadsThere = (label: Element, place: PagePoint) => {
    const hit = hitAt(place, label)
    return hit && closestComposed(hit, around => around.matches('a, button, label')) === label
  }
  return labels.flatMap(label => placesIn(label).filter(place => leadsThere(label, place))).at(0)
}

export function usableElement(ref: unknown): Element {
  const element = resolve(ref)
  if (!isRendered(element) || isDisabled(element)) {
    throw new Error(NOT_AVAILABLE)
  }
  return element
}

export function bringIntoView(element: Element, place: 'center' | 'nearest' = 'center'): void {
  element.scrollIntoView({ block: place, inline: place, behavior: 'instant' })
}

/** Measured anew: the element may just have been brought into view. */
export function centreOf(element: Element): PagePoint {
  return middleOf(element.getBoundingClientRect())
}

function middleOf({ x, y, width, height }: DOMRect): PagePoint {
  return { x: x + width / 2, y: y + height / 2 }
}

function clamped(place: number, length: number): number {
  return Math.min(Math.max(place, 0), length - 1)
}
