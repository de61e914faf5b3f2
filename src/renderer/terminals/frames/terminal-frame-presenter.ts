import type { TerminalFrameEvent } from '../../../domain/service/service-event'
import { frameAfter, type TerminalFrame } from './terminal-frame'

type FrameRequests = Pick<typeof globalThis, 'requestAnimationFrame' | 'cancelAnimationFrame'>

/** Keeps a pane's newest frame and draws it, once for each animation frame at most. */
export class TerminalFramePresenter {
  readonly #draw: (frame: TerminalFrame) => void
  readonly #frames: FrameRequests
  #newest: TerminalFrame | undefined
  #pending: TerminalFrame | undefined
  #request: number | undefined
  #isDisposed = false

  constructor(draw: (frame: TerminalFrame) => void, frames: FrameRequests = globalThis) {
    this.#draw = draw
    this.#frames = frames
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
    if (this.#request !== undefined) this.#frames.cancelAnimationFrame(this.#request)
  }

  #show(frame: TerminalFrame): void {
    if (this.#isDisposed) return
    this.#newest = frame
    this.#pending = frame
    this.#request ??= this.#frames.requestAnimationFrame(() => this.#drawPending())
  }

  #drawPending(): void {
    this.#request = undefined
    const frame = this.#pending
    this.#pending = undefined
    if (frame) this.#draw(frame)
  }
}
