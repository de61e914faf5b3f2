import { type GridSize, isSameSize } from './grid-size'

/** Waits until the room for a terminal stops changing, which it does in every frame of a resize. */
export class ResizeSettler {
  readonly #propose: () => GridSize | undefined
  readonly #onSettled: () => void
  #frame: number | undefined

  constructor(propose: () => GridSize | undefined, onSettled: () => void) {
    this.#propose = propose
    this.#onSettled = onSettled
  }

  request(): void {
    if (this.#frame === undefined) this.#compareInNextFrame(this.#propose())
  }

  dispose(): void {
    if (this.#frame !== undefined) cancelAnimationFrame(this.#frame)
  }

  #compareInNextFrame(last: GridSize | undefined): void {
    this.#frame = requestAnimationFrame(() => {
      this.#frame = undefined
      const size = this.#propose()
      if (isSameSize(size, last)) this.#onSettled()
      else this.#compareInNextFrame(size)
    })
  }
}
