/** Output that waits for its emulator. */
export interface WaitingOutput {
  readonly pendingBytes: number
  /** Takes some of it, for about as long as told. */
  parseFor(milliseconds: number): void
}

/** How long the event loop may be busy with output before it looks for input again. */
const TURN_MS = 0.25

/**
 * Shares the event loop between terminals. Whoever has little output waiting goes first: the echo of a key passes a
 * program that prints without end.
 */
export class OutputTurns {
  private readonly waiting = new Set<WaitingOutput>()

  add(output: WaitingOutput): void {
    if (this.waiting.size === 0) setImmediate(() => this.take())
    this.waiting.add(output)
  }

  private take(): void {
    const order = [...this.waiting].sort((one, other) => one.pendingBytes - other.pendingBytes)
    const share = TURN_MS / order.length
    try {
      for (const output of order) {
        output.parseFor(share)
        if (output.pendingBytes === 0) this.waiting.delete(output)
      }
    } finally {
      if (this.waiting.size > 0) setImmediate(() => this.take())
    }
  }
}
