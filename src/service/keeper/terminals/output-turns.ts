/** Output that waits for its emulator. */
export interface WaitingOutput {
  readonly pendingBytes: number
  /** Takes some of it, for about as long as told. */
  parseFor(milliseconds: number): void
}

/** How long the event loop may be busy with output before it looks for input again. */
const TURN_MS = 0.25
/** In less, beginning and ending would take a terminal longer than its output. */
const SMALLEST_SHARE_MS = 0.05

/**
 * Shares the event loop between terminals, one after the other. The one that was typed into last goes first in every
 * turn: the echo of a key passes all programs that print meanwhile.
 */
export class OutputTurns {
  /** Who has waited longest stands first. */
  private readonly waiting = new Set<WaitingOutput>()
  private typedInto: WaitingOutput | undefined

  add(output: WaitingOutput): void {
    if (this.waiting.size === 0) setImmediate(() => this.take())
    this.waiting.add(output)
  }

  noteInput(output: WaitingOutput): void {
    this.typedInto = output
  }

  private take(): void {
    const { waiting, typedInto } = this
    const end = performance.now() + TURN_MS
    const share = Math.max(TURN_MS / waiting.size, SMALLEST_SHARE_MS)
    try {
      if (typedInto && waiting.has(typedInto)) this.parse(typedInto, share)
      for (const output of waiting) {
        if (performance.now() >= end) break
        this.parse(output, share)
      }
    } finally {
      if (waiting.size > 0) setImmediate(() => this.take())
    }
  }

  private parse(output: WaitingOutput, milliseconds: number): void {
    this.waiting.delete(output)
    this.waiting.add(output)
    output.parseFor(milliseconds)
    if (output.pendingBytes === 0) this.waiting.delete(output)
  }
}
