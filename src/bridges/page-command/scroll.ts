import type { PageCommand } from '../../domain/browser-automation/page-command'
import { resolve } from './document-state'
import { closestComposed, elementAt } from './element-tests'
import { bringIntoView, type PagePoint } from './press-target'

/** Brings an element into view, or moves the page, or else what lies in its middle. */
export function scroll({ ref, region, x, y }: PageCommand): PagePoint {
  const target = ref ?? region
  if (target !== undefined) {
    bringIntoView(resolve(target))
    return { x: Math.round(scrollX), y: Math.round(scrollY) }
  }
  const distance = { x: Number(x) || 0, y: Number(y) || 0 }
  const page = document.scrollingElement
  const moving =
    page && canMove(page, distance)
      ? page
      : closestComposed(
          elementAt(innerWidth / 2, innerHeight / 2),
          element => canScroll(element, distance) && canMove(element, distance),
        )
  const moved = moving ?? page
  moved?.scrollBy({ left: distance.x, top: distance.y, behavior: 'instant' })
  return { x: Math.round(moved?.scrollLeft ?? 0), y: Math.round(moved?.scrollTop ?? 0) }
}

function canMove(element: Element, { x, y }: PagePoint): boolean {
  const { scrollLeft, scrollTop, clientWidth, clientHeight, scrollWidth, scrollHeight } = element
  return (
    (y < 0 && scrollTop > 0) ||
    (y > 0 && scrollTop + clientHeight < scrollHeight) ||
    (x < 0 && scrollLeft > 0) ||
    (x > 0 && scrollLeft + clientWidth < scrollWidth)
  )
}

function canScroll(element: Element, { x, y }: PagePoint): boolean {
  const { overflowX, overflowY } = getComputedStyle(element)
  return (y !== 0 && /auto|scroll/.test(overflowY)) || (x !== 0 && /auto|scroll/.test(overflowX))
}
