import { VIEWPORT_MARGIN } from './context-menu-position'

const GAP = 5
const MIN_WIDTH = 180
const MAX_HEIGHT = 320
/** With less room than this below, the list rather opens upward. */
const ENOUGH_ROOM = 180

/** What a select covers of its window. */
interface TriggerBox {
  left: number
  top: number
  bottom: number
  width: number
}

/** Where the list of a select stands. One of its two ends keeps its distance to the select. */
export interface SelectListPlace {
  left: number
  /** From the window's upper edge. */
  top?: number
  /** From the window's lower edge. */
  bottom?: number
  minWidth: number
  maxHeight: number
}

export function selectListPlace(
  trigger: TriggerBox,
  window: { width: number; height: number },
): SelectListPlace {
  const roomBelow = window.height - trigger.bottom - VIEWPORT_MARGIN
  const roomAbove = trigger.top - VIEWPORT_MARGIN
  const opensUpward = roomBelow < ENOUGH_ROOM && roomAbove > roomBelow
  const minWidth = Math.max(trigger.width, MIN_WIDTH)
  const furthestLeft = window.width - VIEWPORT_MARGIN - minWidth
  return {
    left: Math.max(VIEWPORT_MARGIN, Math.min(trigger.left, furthestLeft)),
    ...(opensUpward ? { bottom: window.height - trigger.top + GAP } : { top: trigger.bottom + GAP }),
    minWidth,
    maxHeight: Math.min(MAX_HEIGHT, opensUpward ? roomAbove : roomBelow),
  }
}
