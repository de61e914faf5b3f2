import type { OutputTurns, WaitingOutput } from './output-turns'

const PAUSE_AT_BYTES = 256 * 1024
const SMALLEST_PIECE = 64
const LARGEST_PIECE = 64 * 1024

/** Output of one program until its emulator has taken it. The program has to wait when there is much of it. */
export class OutputBacklog implements WaitingOutput {
  pendingBytes = 0
  private pending: Uint8Array[] = []
  private isPaused = false
  /** How much is taken at once: some output takes a hundred times as long as other of the same length. */
  private pieceBytes = 4096

  constructor(
    private readonly turns: OutputTurns,
    private readonly program: { pause(): void; resume(): void },
    private readonly parse: (output: Uint8Array) => void,
    /** Called after each turn. */
    private readonly parsed: () => void,
  ) {}

  add(output: Uint8Array): void {
    this.pending.push(output)
    this.pendingBytes += output.length
    this.turns.add(this)
    if (this.pendingBytes >= PAUSE_AT_BYTES && !this.isPaused) {
      this.isPaused = true
      this.program.pause()
    }
  }

  parseFor(milliseconds: number): void {
    let startedAt = performance.now()
    const end = startedAt + milliseconds
    while (this.pendingBytes > 0 && startedAt < end) {
      const piece = this.takePiece()
      this.parse(piece)
      const now = performance.now()
      const fitting = (piece.length * milliseconds) / Math.max(now - startedAt, 0.001)
      this.pieceBytes = Math.min(Math.max(Math.floor(fitting), SMALLEST_PIECE), LARGEST_PIECE)
      startedAt = now
    }
    if (this.isPaused && this.pendingBytes < PAUSE_AT_BYTES / 2) {
      this.isPaused = false
      this.program.resume()
    }
    this.parsed()
  }

  private takePiece(): Uint8Array {
    const first = this.pending[0]!
    const piece = first.length <= this.pieceBytes ? first : first.subarray(0, this.pieceBytes)
    if (piece === first) this.pending.shift()
    else this.pending[0] = first.subarray(piece.length)
    this.pendingBytes -= piece.length
    return piece
  }
}
