/** How much later a reply may come because of the pictures before it. */
const QUEUE_MS = 50
const SMALLEST_BYTES = 8 * 1024
const LARGEST_BYTES = 1024 * 1024

interface Sent {
  sequence: number
  name: string
  bytes: number
  at: number
}

/**
 * How much of each view may be on its way to a client. Behind the socket, ssh and the network take in megabytes, which
 * a slow line needs many seconds for. Only the client's receipts tell how long things really take, so whenever they
 * come later than they once did, less may be under way.
 */
export class LineWindow {
  private allowedBytes = SMALLEST_BYTES
  private quickestMs = Number.POSITIVE_INFINITY
  private sent: Sent[] = []

  note(picture: Sent): void {
    this.sent.push(picture)
  }

  isFull(name: string): boolean {
    return this.bytesUnderWay(picture => picture.name === name) >= this.allowedBytes
  }

  /** The client has all pictures up to this one. */
  confirm(sequence: number, now: number): void {
    const arrived = this.sent.filter(picture => picture.sequence <= sequence)
    const latest = arrived.at(-1)
    if (!latest) return
    const bytesUnderWay = this.bytesUnderWay()
    this.sent = this.sent.slice(arrived.length)
    const tookMs = now - latest.at
    this.quickestMs = Math.min(this.quickestMs, tookMs)
    const room = Math.max(1 - (tookMs - this.quickestMs) / QUEUE_MS, -1)
    const bytes = this.allowedBytes + room * (bytesUnderWay - this.bytesUnderWay())
    // What was not used up has not been tried.
    const tried = Math.max(2 * bytesUnderWay, SMALLEST_BYTES)
    this.allowedBytes = Math.min(Math.max(bytes, SMALLEST_BYTES), tried, LARGEST_BYTES)
  }

  private bytesUnderWay(counts: (picture: Sent) => boolean = () => true): number {
    return this.sent.filter(counts).reduce((sum, { bytes }) => sum + bytes, 0)
  }
}
