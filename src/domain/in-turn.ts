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
