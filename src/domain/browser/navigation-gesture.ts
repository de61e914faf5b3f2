import { isPlainRecord } from '../plain-record'

export type NavigationDirection = 'back' | 'forward'

/** What a page cannot use of the wheel, which may be a swipe through its history. */
export interface NavigationWheelInput {
  type: 'update'
  deltaX: number
  deltaY: number
  /** Milliseconds since 1970. */
  timestamp: number
}

/** What the page shows of a swipe. */
export type NavigationGestureState =
  | {
      type: 'progress'
      direction: NavigationDirection
      progress: number
      /** Lifting the fingers now goes there, if there is such a page. */
      ready: boolean
      canNavigate: boolean
    }
  | { type: 'released'; commit: boolean; fast: boolean; direction?: NavigationDirection }
  | { type: 'ended' }

export interface GestureProgress {
  direction: NavigationDirection
  distance: number
  progress: number
  ready: boolean
}

const MAX_VELOCITY_SAMPLE_GAP_MS = 100
const HORIZONTAL_DOMINANCE_RATIO = 2.5
const START_THRESHOLD_PX = 4
const FLING_VELOCITY_PX_PER_SECOND = 1100

/** Whether the wheel moves sideways rather than up or down. */
export function isHorizontalWheel(deltaX: number, deltaY: number): boolean {
  return Math.abs(deltaX) > HORIZONTAL_DOMINANCE_RATIO * Math.abs(deltaY)
}

/** Follows two fingers over a page. Wheel distances are those of the content: negative ones lead back. */
export class BrowserNavigationGesture {
  #accumulatedX = 0
  #lastTimestamp = 0
  #velocityX = 0
  #started = false

  /** Null as long as the fingers do not swipe. */
  update(
    { deltaX, deltaY, timestamp }: Omit<NavigationWheelInput, 'type'>,
    completionDistance: number,
  ): GestureProgress | null {
    if (![deltaX, deltaY, timestamp].every(Number.isFinite)) {
      this.reset()
      return null
    }
    const previous = this.#lastTimestamp
    if (timestamp < previous) this.reset()
    // Once it has begun, a swipe may wander up and down.
    if (!this.#started && !isHorizontalWheel(deltaX, deltaY)) return null
    this.#started = true
    this.#lastTimestamp = timestamp
    const gapMs = timestamp - previous
    if (previous > 0 && gapMs > 0 && gapMs <= MAX_VELOCITY_SAMPLE_GAP_MS) {
      const velocity = (deltaX / gapMs) * 1000
      const isTurning = Math.sign(velocity) !== Math.sign(this.#velocityX)
      this.#velocityX = isTurning ? velocity : (this.#velocityX + velocity) / 2
    }
    this.#accumulatedX += deltaX
    return this.progress(completionDistance)
  }

  /** Null when the distance is too short to mean anything. */
  progress(completionDistance: number): GestureProgress | null {
    const distance = Math.abs(this.#accumulatedX)
    if (!Number.isFinite(completionDistance) || completionDistance <= 0 || distance <= START_THRESHOLD_PX) {
      return null
    }
    const isFling =
      Math.abs(this.#velocityX) >= FLING_VELOCITY_PX_PER_SECOND &&
      Math.sign(this.#velocityX) === Math.sign(this.#accumulatedX)
    return {
      direction: this.#accumulatedX < 0 ? 'back' : 'forward',
      distance,
      progress: Math.min(1, distance / completionDistance),
      ready: distance >= completionDistance || isFling,
    }
  }

  /** The fingers have lifted. */
  finish(completionDistance: number): (GestureProgress & { commit: boolean }) | null {
    const progress = this.progress(completionDistance)
    if (!progress) return null
    this.reset()
    return { ...progress, commit: progress.ready }
  }

  reset(): void {
    this.#accumulatedX = 0
    this.#lastTimestamp = 0
    this.#velocityX = 0
    this.#started = false
  }
}

/** What the page may draw; everything else is ignored there. */
export function navigationGestureState(value: unknown): NavigationGestureState | undefined {
  if (!isPlainRecord(value)) return undefined
  const { type, direction, progress, ready, canNavigate, commit, fast } = value
  if (type === 'ended') return { type }
  if (type === 'released') {
    return typeof commit === 'boolean' && typeof fast === 'boolean' ? { type, commit, fast } : undefined
  }
  const isProgress =
    type === 'progress' &&
    (direction === 'back' || direction === 'forward') &&
    typeof progress === 'number' &&
    Number.isFinite(progress) &&
    typeof ready === 'boolean' &&
    typeof canNavigate === 'boolean'
  return isProgress ? { type, direction, progress, ready, canNavigate } : undefined
}
