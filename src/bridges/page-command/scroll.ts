/*
 * Scrolls the page or a box in it, at once and without animation, and reports where the scrolled
 * thing then stands. Without a distance it only brings the element into view and gives the page's
 * position. With one, it looks outward from a starting element for the first box that can still
 * move that way.
 */
import type { PageCommand } from '../../domain/browser-automation/page-command'
import { resolve } from './document-state'
import { closestComposed, composedContains, elementAt } from './element-tests'
import { bringIntoView, centreOf, type PagePoint } from './press-target'

/** Brings an element into view. By a distance it moves the page, or else what lies in its middle or around the element. */
export function scroll({ ref, region, x, y }: PageCommand): PagePoint {
  const target = ref ?? region
  // Missing or unreadable distances become 0 here, not NaN.
  const distance = { x: Number(x) || 0, y: Number(y) || 0 }
  const element = target === undefined ? undefined : resolve(target)
  if (element && distance.x === 0 && distance.y === 0) {
    bringIntoView(element)
    return { x: Math.round(scrollX), y: Math.round(scrollY) }
  }
  const page = document.scrollingElement
  // The page needs no test of its overflow style, since a viewport scrolls even when that is
  // visible.
  const moving =
    !element && page && canMove(page, distance)
      ? page
      : closestComposed(
          element && region !== undefined
            ? middleOf(element)
            : (element ?? elementAt(innerWidth / 2, innerHeight / 2)),
          around => canScroll(around, distance) && canMove(around, distance),
        )
  // If nothing can move, the page is asked anyway and its unchanged position is the answer.
  const moved = moving ?? page
  moved?.scrollBy({ left: distance.x, top: distance.y, behavior: 'instant' })
  return { x: Math.round(moved?.scrollLeft ?? 0), y: Math.round(moved?.scrollTop ?? 0) }
}

/** What scrolls may stand in a region as well as around it. */
function middleOf(region: Element): Element {
  const { x, y } = centreOf(region)
  const hit = elementAt(x, y)
  return hit && composedContains(region, hit) ? hit : region
}

function canMove(element: Element, { x, y }: PagePoint): boolean {
  const { scrollLeft, scrollTop, clientWidth, clientHeight, scrollWidth, scrollHeight } = element
  // One direction with room is enough. At scrollTop 500, a height of 800 in 1300 leaves none
  // further down.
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
