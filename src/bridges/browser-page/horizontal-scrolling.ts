/**
 * Decides whether a horizontal wheel movement belongs to an element, from its overflow, its
 * overscroll behaviour and the room left in the direction of the movement.
 */
export const SCROLL_EPSILON_PX = 0.5
const MINIMUM_SCROLL_RANGE_PX = 8

/** Whether the element would move, or keeps such movements to itself. */
export function ownsHorizontalWheel(element: HTMLElement, deltaX: number): boolean {
  const range = element.scrollWidth - element.clientWidth
  const { overflowX, overscrollBehaviorX, direction } = getComputedStyle(element)
  const isContainer = /^(auto|scroll|overlay)$/.test(overflowX) && range >= MINIMUM_SCROLL_RANGE_PX
  if (!isContainer && element !== document.scrollingElement) return false
  if (/^(contain|none)$/.test(overscrollBehaviorX)) return true
  if (range < MINIMUM_SCROLL_RANGE_PX) return false
  // From right to left, scrollLeft runs from -range to 0. With a range of 200, left to right and
  // at 200, a delta of 30 is clamped to no movement, but -30 leads to 170.
  const [first, last] = direction === 'rtl' ? [-range, 0] : [0, range]
  const next = Math.min(last, Math.max(first, element.scrollLeft + deltaX))
  return Math.abs(next - element.scrollLeft) > SCROLL_EPSILON_PX
}
