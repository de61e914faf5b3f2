import type { PageCommand } from '../../domain/browser-automation/page-command'
import { resolve } from './document-state'
import {
  closestComposed,
  composedContains,
  elementAt,
  isDisabled,
  isFileInput,
  isRendered,
} from './element-tests'

export interface PagePoint {
  x: number
  y: number
}

/** Where to press an element, in the viewport. With "nearest", what is in view stays there if it can. */
export function pressTarget({ ref, scroll }: PageCommand): PagePoint {
  const element = usableElement(ref)
  if (scroll === 'nearest') bringIntoView(element, scroll)
  const isReady = scroll === false || (scroll === 'nearest' && uncoveredPlace(element))
  if (!isReady) bringIntoView(element)
  const point = uncoveredPlace(element)
  if (!point) throw new Error('Element is covered. Inspect the page again.')
  return point
}

function uncoveredPlace(element: Element): PagePoint | undefined {
  return placesIn(element).find(place => hitAt(place, element)) ?? placeInLabel(element)
}

/** The middle of the whole, and of each line of what runs over several. */
function placesIn(element: Element): PagePoint[] {
  return [element.getBoundingClientRect(), ...element.getClientRects()].map(box => {
    const { x, y } = middleOf(box)
    return { x: clamped(x, innerWidth), y: clamped(y, innerHeight) }
  })
}

function hitAt({ x, y }: PagePoint, element: Element): Element | undefined {
  const hit = elementAt(x, y)
  return hit && composedContains(element, hit) ? hit : undefined
}

/** Fields often lie unseen behind what is drawn for them, and their labels lead there. A link in one leads elsewhere. */
function placeInLabel(element: Element): PagePoint | undefined {
  const labels =
    element instanceof HTMLInputElement && !isFileInput(element) ? [...(element.labels ?? [])] : []
  const leadsThere = (label: Element, place: PagePoint) => {
    const hit = hitAt(place, label)
    return hit && closestComposed(hit, around => around.matches('a, button, label')) === label
  }
  return labels.flatMap(label => placesIn(label).filter(place => leadsThere(label, place))).at(0)
}

export function usableElement(ref: unknown): Element {
  const element = resolve(ref)
  if (!isRendered(element) || isDisabled(element)) {
    throw new Error('Element is not available for interaction.')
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
