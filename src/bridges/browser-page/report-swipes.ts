import {
  isHorizontalWheel,
  type NavigationWheelInput,
  navigationGestureState,
} from '../../domain/browser/navigation-gesture'
import { NAVIGATION_GESTURE_STATE, NAVIGATION_WHEEL } from '../../domain/browser/page-messages'
import type { SiteShell } from '../../shell/page/site-script'
import { ownsHorizontalWheel, SCROLL_EPSILON_PX } from './horizontal-scrolling'
import { hideGestureAffordance, renderGestureState } from './swipe-indicator'

/** After such a pause the fingers have been lifted. */
const GESTURE_SEQUENCE_GAP_MS = 160

/** Tells of the wheel what the page itself cannot use, and shows what comes of it. */
export function reportSwipes(shell: SiteShell): void {
  let forwardingGesture = false
  /** A carousel that has used a part of the movement keeps the rest, too. */
  let pageGestureClaimed = false
  let lastWheelTimestamp = 0

  const forwardWheel = (isEligible: boolean, { deltaX, deltaY }: WheelEvent, timestamp: number) => {
    if (isEligible) {
      forwardingGesture = true
      const input: NavigationWheelInput = { type: 'update', deltaX, deltaY, timestamp }
      shell.tell(NAVIGATION_WHEEL, input)
    } else if (forwardingGesture) {
      forwardingGesture = false
      shell.tell(NAVIGATION_WHEEL, null)
    }
  }
  const onWheel = (event: WheelEvent) => {
    const timestamp = performance.timeOrigin + event.timeStamp
    if (lastWheelTimestamp > 0 && timestamp - lastWheelTimestamp > GESTURE_SEQUENCE_GAP_MS) {
      pageGestureClaimed = false
    }
    lastWheelTimestamp = timestamp
    const { deltaX, deltaY } = event
    if (!forwardingGesture && Math.abs(deltaX) > SCROLL_EPSILON_PX && pageCanConsumeWheel(event)) {
      pageGestureClaimed = true
    }
    const isCandidate =
      isPixelGesture(event) && !pageGestureClaimed && (forwardingGesture || isHorizontalWheel(deltaX, deltaY))
    // The page's own listeners may still take it.
    queueMicrotask(() => {
      if (event.defaultPrevented) pageGestureClaimed = true
      forwardWheel(isCandidate && !pageGestureClaimed, event, timestamp)
    })
  }
  const forget = () => {
    forwardingGesture = false
    pageGestureClaimed = false
    lastWheelTimestamp = 0
    hideGestureAffordance()
  }

  addEventListener('wheel', onWheel, { passive: true })
  // A document may be kept for later, and must not come back with an indicator.
  addEventListener('pagehide', forget)
  addEventListener('pageshow', forget)
  shell.on(NAVIGATION_GESTURE_STATE, value => {
    const state = navigationGestureState(value)
    if (state?.type === 'ended') forget()
    else if (state) renderGestureState(state)
  })
}

function isPixelGesture(event: WheelEvent): boolean {
  const { isTrusted, deltaMode, ctrlKey, metaKey, altKey, shiftKey } = event
  const isPinched = (visualViewport?.scale ?? 1) > 1.01
  const isPlain = !(ctrlKey || metaKey || altKey || shiftKey)
  return isTrusted && isPlain && !isPinched && deltaMode === WheelEvent.DOM_DELTA_PIXEL
}

function pageCanConsumeWheel(event: WheelEvent): boolean {
  const { scrollingElement } = document
  return [...event.composedPath(), scrollingElement].some(
    target => target instanceof HTMLElement && ownsHorizontalWheel(target, event.deltaX),
  )
}
