/** Hides what a pane shows until it is a picture of the right size. Then the cover is gone for good. */
export class PaneCover {
  readonly #host: HTMLElement
  readonly #onLifted: () => void
  #hasPicture = false
  #hasSize = false
  #frame: number | undefined

  constructor(host: HTMLElement, onLifted: () => void) {
    this.#host = host
    this.#onLifted = onLifted
    host.classList.add('is-synchronizing')
  }

  pictureIsThere(): void {
    this.#hasPicture = true
    this.#lift()
  }

  sizeIsRight(): void {
    this.#hasSize = true
    this.#lift()
  }

  close(): void {
    if (this.#frame !== undefined) cancelAnimationFrame(this.#frame)
  }

  #lift(): void {
    if (!this.#hasPicture || !this.#hasSize || this.#frame !== undefined) return
    // The picture at that size comes a frame later.
    this.#frame = requestAnimationFrame(() => {
      this.#frame = requestAnimationFrame(() => {
        this.#host.classList.remove('is-synchronizing')
        this.#onLifted()
      })
    })
  }
}
