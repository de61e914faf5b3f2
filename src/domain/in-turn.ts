/**
 * Runs tasks one after another. A task whose turn has come already runs at once, and when it needs not wait for
 * anything its result is there at once, too.
 */
export class InTurn {
  private last: Promise<unknown> | undefined

  run<Result>(task: () => Result | Promise<Result>): Result | Promise<Result> {
    const result = this.last ? this.last.then(task) : task()
    if (result instanceof Promise) {
      const ended: Promise<void> = result.then(
        () => this.end(ended),
        () => this.end(ended),
      )
      this.last = ended
    }
    return result
  }

  private end(task: Promise<void>): void {
    if (this.last === task) this.last = undefined
  }
}

/** Does so for each key by itself. */
export class InTurnByKey {
  private readonly turns = new Map<string, InTurn>()

  async run<Result>(key: string, task: () => Promise<Result>): Promise<Result> {
    const turn = this.turns.get(key) ?? new InTurn()
    this.turns.set(key, turn)
    return turn.run(task)
  }
}
