import { adoptInverseCursor } from '../drawing/adopt-inverse-cursor'
import type { TerminalComposition } from '../drawing/composition-layout'
import type { CompositionBounds, TerminalRenderer } from '../drawing/terminal-renderer'
import type { TerminalFrame } from '../frames/terminal-frame'
import type { TextOrigin } from '../input/terminal-text-input'
import { TerminalInputPredictor } from './terminal-input-predictor'

/** Draws typed letters before the terminal shows them, where its answer takes long and can be foreseen. */
export class TypedAhead {
  readonly #renderer: TerminalRenderer
  readonly #predictor: TerminalInputPredictor
  #native: TerminalComposition = { text: '', selectionStart: 0, selectionEnd: 0, formats: [] }
  #shown = this.#native
  #timer: ReturnType<typeof setTimeout> | undefined

  constructor(renderer: TerminalRenderer, streamId: string) {
    this.#renderer = renderer
    this.#predictor = new TerminalInputPredictor(streamId)
  }

  /** Shows what an input method composes behind the letters that are on their way, and tells it where. */
  present(native: TerminalComposition): CompositionBounds {
    this.#native = native
    this.#project()
    return this.#renderer.setComposition(this.#shown)
  }

  /** `sequence` is the place of the text's last byte in the pane's input. */
  submit(text: string, sequence: bigint, origin: TextOrigin): void {
    this.#predictor.submit({ text, sequence, origin, typedAt: performance.now() })
    this.#refresh()
  }

  /** Holds what was foreseen against a new frame. */
  observe({ grid, inputEcho }: TerminalFrame): void {
    this.#predictor.observe(adoptInverseCursor(grid), inputEcho)
    this.#refresh()
  }

  reset(): void {
    this.#predictor.reset()
    this.#refresh()
  }

  close(): void {
    clearTimeout(this.#timer)
  }

  #refresh(): void {
    const before = this.#shown
    this.#project()
    if (this.#shown !== before) this.#renderer.setComposition(this.#shown)
  }

  #project(): void {
    clearTimeout(this.#timer)
    const now = performance.now()
    const { composition, showsMoreAt } = this.#predictor.project(this.#native, now)
    if (showsMoreAt !== undefined) this.#timer = setTimeout(() => this.#refresh(), showsMoreAt - now)
    this.#shown = composition
  }
}
