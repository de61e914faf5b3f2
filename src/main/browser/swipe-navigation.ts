import {
  BrowserNavigationGesture,
  type NavigationDirection,
  type NavigationGestureState,
  type NavigationWheelInput,
} from '../../domain/browser/navigation-gesture'
import { NAVIGATION_GESTURE_STATE } from '../../domain/browser/page-messages'
import { isPlainRecord } from '../../domain/plain-record'
import type { BrowserPage, ScrollPhase } from '../../shell/browser-page'
import { isCoordinate } from './browser-checks'

/** The part of the pane's width that a swipe has to cross. */
const BROWSER_GESTURE_COMPLETION_RATIO = 0.25
/** The indicator needs this long to fade away. */
const BROWSER_GESTURE_CANCEL_MS = 180

/** Two fingers that move sideways lead a page through its history. The page's script shows how far they are. */
export class SwipeNavigation {
  readonly #gesture = new BrowserNavigationGesture()
  readonly #page: BrowserPage
  readonly #width: () => number
  readonly #go: (step: -1 | 1) => void
  #isScrolling = false
  /** As it was when the fingers touched down, so that the page cannot be moved beyond what was offered. */
  #available: Record<NavigationDirection, boolean> = { back: false, forward: false }
  #release: NodeJS.Immediate | undefined
  #transition: NodeJS.Timeout | undefined

  constructor(page: BrowserPage, width: () => number, go: (step: -1 | 1) => void) {
    this.#page = page
    this.#width = width
    this.#go = go
  }

  hearScroll(phase: ScrollPhase): void {
    if (phase === 'begins') {
      this.forget()
      const { back, forward } = this.#page.state
      this.#available = { back, forward }
      this.#isScrolling = true
    } else if (this.#isScrolling && !this.#release) {
      // The last move of the wheel may still be on its way.
      this.#release = setImmediate(() => this.#finish(phase === 'flings'))
    }
  }

  /** Null when the page has found a use for the wheel. */
  hearWheel(value: unknown): void {
    const input = readWheelInput(value)
    if (!input) this.#cancel()
    else if (this.#isScrolling) {
      const moved = this.#gesture.update(input, this.#completionDistance)
      if (!moved) return
      const { direction, progress, ready } = moved
      const canNavigate = this.#available[direction]
      this.#show({ type: 'progress', direction, progress, ready, canNavigate })
    }
  }

  /** The page is hidden, or goes elsewhere. */
  reset(): void {
    this.forget()
    this.#show({ type: 'ended' })
  }

  /** Ends the swipe without a word to the page. */
  forget(): void {
    clearImmediate(this.#release)
    clearTimeout(this.#transition)
    this.#release = undefined
    this.#gesture.reset()
    this.#isScrolling = false
  }

  get #completionDistance(): number {
    return this.#width() * BROWSER_GESTURE_COMPLETION_RATIO
  }

  #finish(fast: boolean): void {
    const result = this.#gesture.finish(this.#completionDistance)
    this.forget()
    if (!result) this.#show({ type: 'ended' })
    else if (result.commit && this.#available[result.direction]) {
      this.#show({ type: 'released', commit: true, fast })
      this.#go(result.direction === 'back' ? -1 : 1)
      this.#endIn(0)
    } else this.#fadeAway(result.direction)
  }

  #cancel(): void {
    this.forget()
    this.#fadeAway('back')
  }

  #fadeAway(direction: NavigationDirection): void {
    this.#show({ type: 'released', direction, commit: false, fast: false })
    this.#endIn(BROWSER_GESTURE_CANCEL_MS)
  }

  #endIn(delayMs: number): void {
    this.#transition = setTimeout(() => this.#show({ type: 'ended' }), delayMs)
  }

  #show(state: NavigationGestureState): void {
    this.#page.tell(NAVIGATION_GESTURE_STATE, state)
  }
}

function readWheelInput(value: unknown): NavigationWheelInput | undefined {
  if (!isPlainRecord(value)) return undefined
  const { type, deltaX, deltaY, timestamp } = value
  const isTime = typeof timestamp === 'number' && timestamp >= 0 && timestamp <= Number.MAX_SAFE_INTEGER
  return type === 'update' && isCoordinate(deltaX) && isCoordinate(deltaY) && isTime
    ? { type, deltaX, deltaY, timestamp }
    : undefined
}
