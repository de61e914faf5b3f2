import type { UserInput } from '../page/site-report'

/** Answers what the code gives in a document, or nothing if that has gone. */
type RunIn = (frameId: string, expression: string) => Promise<unknown>

/**
 * Knows to which of a page's documents its user's keys belong. Chromium forgets that when they turn elsewhere: it gives
 * the keyboard back to the top document, and at times takes it there once more from the frame that has it again.
 */
export class KeyboardPlace {
  readonly #top: string
  readonly #runIn: RunIn
  /** An agent has the keyboard here. */
  isLent = false
  /**
   * The documents that have told that they have it, and not that it is lost; the latest last. Each process tells in its own
   * time: of what has come and gone there, at times only when another one has had it since.
   */
  readonly #holders = new Set<string>()
  /** What the user has pressed or typed in last. */
  #used: string | undefined
  /** Where their keys belong: there, or where a field has got the keyboard since. */
  #place: string | undefined
  /** The same when the keyboard left the page. The first keys after that may come before it is back there. */
  #left: string | undefined
  /** The document that was given the keyboard, and whether it has taken it yet, until its user goes on. */
  #given: { frameId: string; isTaken: boolean } | undefined

  constructor(top: string, runIn: RunIn) {
    this.#top = top
    this.#runIn = runIn
  }

  /** The document that has the keyboard. */
  get focused(): string | undefined {
    return [...this.#holders].at(-1)
  }

  /** What the user has used last, if another document has the keyboard by now. */
  get usedBefore(): string | undefined {
    return this.#used === this.focused ? undefined : this.#used
  }

  /** The keyboard leaves the page, which may not notice that. */
  leave(): void {
    this.#left = this.#place
  }

  /** The page has the keyboard again. */
  async return(): Promise<void> {
    this.#place = this.#left ?? this.#place
    if (this.#place !== this.#top) await this.#giveTo(this.#place)
  }

  isHolder(frameId: string): boolean {
    return this.#holders.has(frameId)
  }

  hearFocus(frameId: string, isFocused: boolean): void {
    this.#holders.delete(frameId)
    if (isFocused) {
      this.#holders.add(frameId)
      void this.#correct(frameId)
    } else if (this.#holders.size === 0) this.leave()
  }

  /** Something in the document has got the keyboard. Only the site and its user do that, and we. */
  hearField(frameId: string): void {
    if (!this.isLent && frameId !== this.#given?.frameId) this.#moveTo(frameId)
  }

  hearInput(frameId: string, { type }: UserInput): void {
    if (type === 'mouseWheel') return
    this.#used = frameId
    const given = this.#given
    if (type === 'keyDown') {
      if (given && frameId !== this.#place) return
      this.#place = frameId
      if (frameId === given?.frameId) this.#given = undefined
      return
    }
    this.#moveTo(frameId)
    if (!given || frameId === given.frameId) return
    if (given.isTaken) void this.#ensure(frameId, given.frameId)
    else this.#given = given
  }

  #moveTo(frameId: string): void {
    this.#place = frameId
    this.#left = undefined
    this.#given = undefined
  }

  /** A busy document that is pressed does not take the keyboard while it has still to hear that another one has. */
  async #ensure(pressed: string, holder: string): Promise<void> {
    await this.#runIn(pressed, '0')
    if (this.#place === pressed && this.focused === holder) await this.#giveTo(pressed)
  }

  async #giveTo(frameId: string | undefined): Promise<void> {
    if (frameId === undefined) return
    const given = { frameId, isTaken: false }
    this.#given = given
    await this.#runIn(frameId, 'returnFocus()')
    if (this.focused === frameId) given.isTaken = true
  }

  /** Gives the keyboard on if it is not for the document that has just got it. */
  async #correct(frameId: string): Promise<void> {
    const given = this.#given
    if (!given || this.isLent) return
    if (frameId === given.frameId) given.isTaken = true
    if (frameId === this.#place) return
    const isByChromium = frameId === this.#top && (await this.#runIn(frameId, 'hasField()')) === false
    if (!isByChromium && frameId !== given.frameId) return
    if (this.#given !== given || this.focused !== frameId) return
    await this.#giveTo(this.#place)
    // A site that always takes it back would do so for ever.
    this.#given = undefined
  }
}
