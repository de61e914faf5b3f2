import type { TerminalFrameEvent } from '../../../domain/service/service-event'
import { frameAfter, type TerminalFrame } from './terminal-frame'

type Page = Pick<typeof globalThis, 'document' | 'requestAnimationFrame' | 'cancelAnimationFrame'>

/** What most screens take for one. */
const FRAME_MS = 16

/** Keeps a pane's newest frame and draws it, once for each animation frame at most. */
export class TerminalFramePresenter {
  readonly #draw: (frame: TerminalFrame) => void
  readonly #page: Page
  #newest: TerminalFrame | undefined
  #pending: TerminalFrame | undefined
  #request: number | undefined
  #drawnAt = Number.NEGATIVE_INFINITY
  #isDisposed = false

  constructor(draw: (frame: TerminalFrame) => void, page: Page = globalThis) {
    this.#draw = draw
    this.#page = page
  }

  /** The newest frame, whether it is drawn already or not. */
  get newest(): TerminalFrame | undefined {
    return this.#newest
  }

  /** False when the change does not fit and a full frame is needed. */
  present(change: TerminalFrameEvent): boolean {
    const frame = frameAfter(this.#newest, change)
    if (frame && frame !== this.#newest) this.#show(frame)
    return frame !== undefined
  }

  /** Takes a full frame, which may show the same output at another offset, but no older output. */
  replace(frame: TerminalFrame): void {
    if (!this.#newest || frame.sequence >= this.#newest.sequence) this.#show(frame)
  }

  dispose(): void {
    this.#isDisposed = true
    if (this.#request !== undefined) this.#page.cancelAnimationFrame(this.#request)
  }

  #show(frame: TerminalFrame): void {
    if (this.#isDisposed) return
    this.#newest = frame
    this.#pending = frame
    if (this.#request !== undefined) return
    // A typed letter is seen sooner when it does not wait for the next animation frame. Hidden pages have none.
    const isDue = performance.now() - this.#drawnAt >= FRAME_MS && !this.#page.document.hidden
    if (isDue) this.#drawPending()
    else this.#request = this.#page.requestAnimationFrame(() => this.#drawPending())
  }

  #drawPending(): void {
    this.#request = undefined
    const frame = this.#pending
    this.#pending = undefined
    this.#drawnAt = performance.now()
    if (frame) this.#draw(frame)
  }
}
