import type { InputMarker } from '../../../domain/terminals/terminal-requests'
import type { InputProgress } from '../pictures/picture'

/** A program that has said nothing for so long will not answer. */
const SILENT_AFTER_MS = 100

/**
 * Follows what the program does with marked input, so that clients can draw typed letters ahead of it and notice when
 * they were wrong.
 */
export class MarkedInput {
  /** Undefined before the first marked input. */
  progress: InputProgress | undefined
  /** The places of inputs without an answer so far. */
  private unanswered: number[] = []
  /** Once so much output is on the screen, the answer to this input is. */
  private answer: { outputBytes: number; sequence: number } | undefined

  /** `evaluated` is called when the program has let its time for an answer pass. */
  constructor(private readonly evaluated: () => void) {}

  written({ streamId, sequence }: InputMarker): void {
    const written = Number(sequence)
    if (this.progress?.streamId !== streamId) {
      this.progress = { streamId, written, evaluated: 0 }
      this.unanswered = []
      this.answer = undefined
    }
    this.progress = { ...this.progress, written }
    this.unanswered.push(written)
    setTimeout(() => {
      if (this.progress?.streamId === streamId && this.evaluate(written)) this.evaluated()
    }, SILENT_AFTER_MS)
  }

  /** `outputBytes` counts what has come from the program so far. */
  heard(outputBytes: number): void {
    // Letters that came together may be answered one by one.
    const [sequence] = this.unanswered
    if (sequence !== undefined) this.answer ??= { outputBytes, sequence }
  }

  /** `outputBytes` counts what is on the screen. */
  shown(outputBytes: number): void {
    if (!this.answer || outputBytes < this.answer.outputBytes) return
    this.evaluate(this.answer.sequence)
    this.answer = undefined
  }

  private evaluate(sequence: number): boolean {
    const { progress } = this
    if (!progress || progress.evaluated >= sequence) return false
    this.progress = { ...progress, evaluated: sequence }
    this.unanswered = this.unanswered.filter(other => other > sequence)
    return true
  }
}
