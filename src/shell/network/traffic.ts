interface Count {
  open: number
  ever: number
}

/** How often each address is being asked for. */
export class Traffic {
  readonly #counts = new Map<string, Count>()

  /** Gives what tells of the end. */
  begin(method: string, url: string): () => void {
    const key = `${method} ${url}`
    const count = this.#counts.get(key) ?? { open: 0, ever: 0 }
    this.#counts.set(key, count)
    count.open += 1
    count.ever += 1
    let isOver = false
    return () => {
      if (isOver) return
      isOver = true
      count.open -= 1
      if (count.open === 0) this.#counts.delete(key)
    }
  }

  count(method: string, url: string): Readonly<Count> {
    return { ...(this.#counts.get(`${method} ${url}`) ?? { open: 0, ever: 0 }) }
  }
}
