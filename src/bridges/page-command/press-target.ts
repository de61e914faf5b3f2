import type { PageCommand } from '../../domain/browser-automation/page-command'
import { resolve } from './document-state'
import { composedContains, elementAt, isDisabled, isRendered } from './element-tests'

export interface PagePoint {
  x: number
  y: number
}

/** Where to press an element, in the viewport. */
export function pressTarget({ ref, scroll }: PageCommand): PagePoint {
  const element = usableElement(ref)
  if (scroll !== false) bringIntoView(element)
  const centre = centreOf(element)
  const point = { x: clamped(centre.x, innerWidth), y: clamped(centre.y, innerHeight) }
  const hit = elementAt(point.x, point.y)
  if (!hit || !composedContains(element, hit)) {
    throw new Error('Element is covered. Inspect the page again.')
  }
  return point
}

export function usableElement(ref: unknown): Element {
  const element = resolve(ref)
  if (!isRendered(element) || isDisabled(element)) {
    throw new Error('Element is not available for interaction.')
  }
  return element
}

export function bringIntoView(element: Element): void {
  element.scrollIntoView({ block: 'center', inline: 'center', behavior: 'instant' })
}

/** Measured anew: the element may just have been brought into view. */
export function centreOf(element: Element): PagePoint {
  const { x, y, width, height } = element.getBoundingClientRect()
  return { x: x + width / 2, y: y + height / 2 }
}

function clamped(place: number, length: number): number {
  return Math.min(Math.max(place, 0), length - 1)
}
