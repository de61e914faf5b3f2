import { isModifierKey } from './command-stroke'

/** The longest time that Command and Option may be held for a tap. */
const MODIFIER_TAP_MAX_HOLD_MS = 600
/** The longest time between the ends of the two taps. */
const MODIFIER_DOUBLE_TAP_WINDOW_MS = 400

/** Notices when Command and Option are tapped together twice, with no other key in between. */
export class ModifierDoubleTap {
  private readonly pressed = new Set<string>()
  private readonly seen = new Set<string>()
  private chordStartedAt = 0
  private lastTapAt: number | undefined

  /** True exactly for the event that completes a double tap. */
  feed({ press, key }: { press: boolean; key: string }, now: number): boolean {
    if (!isModifierKey(key)) {
      if (press) this.reset()
      return false
    }
    if (press) {
      this.press(key, now)
      return false
    }
    return this.release(key, now)
  }

  reset(): void {
    this.pressed.clear()
    this.seen.clear()
    this.lastTapAt = undefined
  }

  private press(key: string, now: number): void {
    if (this.pressed.size === 0) {
      this.seen.clear()
      this.chordStartedAt = now
    }
    this.pressed.add(key)
    this.seen.add(key)
  }

  private release(key: string, now: number): boolean {
    if (!this.pressed.delete(key)) {
      this.reset()
      return false
    }
    if (this.pressed.size > 0) return false

    const isSecond = this.lastTapAt !== undefined && now - this.lastTapAt <= MODIFIER_DOUBLE_TAP_WINDOW_MS
    const isTap = this.isTap(now)
    this.lastTapAt = isTap && !isSecond ? now : undefined
    return isTap && isSecond
  }

  private isTap(now: number): boolean {
    const onlyCommandAndOption = this.seen.size === 2 && this.seen.has('Meta') && this.seen.has('Alt')
    return onlyCommandAndOption && now - this.chordStartedAt <= MODIFIER_TAP_MAX_HOLD_MS
  }
}
