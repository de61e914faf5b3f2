/** The most that one request of a transfer asks for or carries. */
export const FILE_CHUNK_BYTES = 2 * 1024 * 1024
/** Before anybody knows the line, a stored layout opens eight files at once. */
export const FIRST_PIECE_BYTES = 16 * 1024
const SMALLEST_BYTES = 8 * 1024

/**
 * How much of a file one message holds: what the line has lately carried in the given time. Keys wait for what is on its
 * way before them, and a message that takes half a minute would count as lost, with its whole connection.
 */
export class PieceSize {
  bytes = FIRST_PIECE_BYTES

  constructor(private readonly longestMs: number) {}

  /** @param begunAt when a piece of this length was asked for or sent, which has now arrived */
  learn(length: number, begunAt: number): void {
    const fitting = (length * this.longestMs) / (performance.now() - begunAt)
    // A short piece that was quick does not tell how long a larger one takes.
    if (fitting < length || fitting > this.bytes) {
      this.bytes = Math.round(Math.min(Math.max(fitting, SMALLEST_BYTES), FILE_CHUNK_BYTES))
    }
  }
}
