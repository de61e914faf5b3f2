const CONFIRM_EVERY = 4
const MOST_UNCONFIRMED = 12
/** More subjects have news only when a machine makes them up, and the core has to hold them for a page that hangs. */
const MOST_HELD = 1000

/**
 * For pushes of which the newest makes up for the earlier ones. A page that draws slowly takes about one message for
 * each picture, and all its replies would wait behind an ever longer line.
 */
export class PacedPushes {
  readonly #untilTaken: () => Promise<unknown>
  readonly #held = new Map<string, () => void>()
  #sent = 0
  #confirmed = 0

  /** `untilTaken` settles when the page has taken everything that was sent before. */
  constructor(untilTaken: () => Promise<unknown>) {
    this.#untilTaken = untilTaken
  }

  /** Sends at once, unless the page is behind. Until it has caught up, only the newest push of each subject is kept. */
  push(subject: string, send: () => void): void {
    if (this.#held.size === 0 && !this.#isBehind) {
      this.#send(send)
      return
    }
    // A subject keeps its place in the line, however often it has news.
    this.#held.set(subject, send)
    if (this.#held.size > MOST_HELD) this.#held.delete(this.#held.keys().next().value!)
  }

  get #isBehind(): boolean {
    return this.#sent - this.#confirmed >= MOST_UNCONFIRMED
  }

  #send(send: () => void): void {
    send()
    this.#sent += 1
    if (this.#sent % CONFIRM_EVERY !== 0) return
    // It fails only with the end of the document, which needs nothing any more.
    this.#untilTaken().then(
      () => this.#confirm(),
      () => {},
    )
  }

  #confirm(): void {
    this.#confirmed += CONFIRM_EVERY
    // Replies to the page stand behind all that is sent here.
    for (const [subject, send] of this.#held) {
      if (this.#isBehind) return
      this.#held.delete(subject)
      this.#send(send)
    }
  }
}
