/** Lets a burst of presses on a terminal claim control only once. */
export class PointerClaim<Result> {
  #pending: Promise<Result> | null = null

  /** Null for any other button than the primary one. */
  claimFromPointer(button: number, claim: () => Promise<Result>): Promise<Result> | null {
    if (button !== 0) return null
    this.#pending ??= claim().finally(() => {
      this.#pending = null
    })
    return this.#pending
  }
}
