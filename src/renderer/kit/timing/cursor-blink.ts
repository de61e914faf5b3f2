/**
 * Flips a flag by an interval and calls back after each flip.
 */
const HALF_PERIOD_MS = 500

/** Lets a cursor blink, which starts and ends visible. */
export class CursorBlink {
  isVisible = true
  readonly #onFlip: () => void
  #timer: number | undefined

  constructor(onFlip: () => void) {
    this.#onFlip = onFlip
  }

  start(): void {
    // A second start keeps the running interval.
    this.#timer ??= window.setInterval(() => {
      this.isVisible = !this.isVisible
      this.#onFlip()
    }, HALF_PERIOD_MS)
  }

  stop(): void {
    window.clearInterval(this.#timer)
    this.#timer = undefined
    // `onFlip` is not called for this change.
    this.isVisible = true
  }
}
