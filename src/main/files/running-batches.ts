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

  cancel(id: string, page: number): void {
    const batch = this.batches.get(id)
    if (batch?.page === page) batch.controller.abort()
  }
}
