interface Handlers<Result> {
  onSaved(result: Result): void
  onFailed(failure: unknown): void
}

/**
 * Saves a changing value with one save at a time. Of the values that come during a save only the newest is
 * saved next, and only the last outcome is handed back, so that an old reply never undoes a newer choice.
 */
export class SerializedSave<Value, Result> {
  private running = false
  private pending: { value: Value } | undefined

  constructor(
    private readonly save: (value: Value) => Promise<Result>,
    private readonly handlers: Handlers<Result>,
  ) {}

  /** True until the outcome of the newest value was handed back. */
  get busy(): boolean {
    return this.running
  }

  submit(value: Value): void {
    if (this.running) this.pending = { value }
    else void this.run(value)
  }

  private async run(value: Value): Promise<void> {
    this.running = true
    let report = await this.outcomeOf(value)
    while (this.pending) {
      const next = this.pending.value
      this.pending = undefined
      report = await this.outcomeOf(next)
    }
    this.running = false
    report()
  }

  private async outcomeOf(value: Value): Promise<() => void> {
    try {
      const result = await this.save(value)
      return () => this.handlers.onSaved(result)
    } catch (failure) {
      return () => this.handlers.onFailed(failure)
    }
  }
}
