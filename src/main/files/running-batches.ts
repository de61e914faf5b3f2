/** Long work on files, which only the page that has started it can cancel. */
export class RunningBatches {
  private readonly batches = new Map<string, { page: number; controller: AbortController }>()

  has(id: string): boolean {
    return this.batches.has(id)
  }

  async run<Result>(
    id: string,
    page: number,
    work: (signal: AbortSignal) => Promise<Result>,
  ): Promise<Result> {
    const controller = new AbortController()
    this.batches.set(id, { page, controller })
    try {
      return await work(controller.signal)
    } finally {
      this.batches.delete(id)
    }
  }

  /** Whether there was such work to cancel. */
  cancel(id: string, page: number): boolean {
    const batch = this.batches.get(id)
    if (batch?.page !== page) return false
    batch.controller.abort()
    return true
  }
}
