import type { TerminalFrameEvent } from '../../../../domain/service/service-event'
import { frameAfter, type TerminalFrame } from './terminal-frame'

type Page = Pick<typeof globalThis, 'document' | 'requestAnimationFrame' | 'cancelAnimationFrame'>

/** Keeps a pane's newest frame and draws it, once for each animation frame at most. */
export class TerminalFramePresenter {
  readonly #draw: (frame: TerminalFrame) => void
  readonly #page: Page
  #newest: TerminalFrame | undefined
  #pending: TerminalFrame | undefined
  #request: number | undefined
  #isDrawnAhead = false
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
    const newest = this.#newest
    const isOlder = newest?.terminalId === frame.terminalId && frame.sequence < newest.sequence
    if (!isOlder) this.#show(frame)
  }

  /** Draws what waits for the next animation frame. */
  drawNow(): void {
    const frame = this.#pending
    this.#pending = undefined
    if (frame) this.#draw(frame)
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
    this.#isDrawnAhead = !this.#page.document.hidden
    if (this.#isDrawnAhead) this.drawNow()
    this.#awaitAnimationFrame()
  }

  #awaitAnimationFrame(): void {
    this.#request = this.#page.requestAnimationFrame(() => {
      this.#request = undefined
      if (!this.#pending) return
      // This animation frame shows what was drawn ahead of it. What came since waits for the next one.
      if (!this.#isDrawnAhead) this.drawNow()
      this.#isDrawnAhead = false
      this.#awaitAnimationFrame()
    })
  }
}
