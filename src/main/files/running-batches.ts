/** Long work on files, which only the page that has started it can cancel. */
export class RunningBatches {
  private readonly batches = new Map<string, { windowId: number; controller: AbortController }>()

  has(id: string): boolean {
    return this.batches.has(id)
  }

  async run<Result>(
    id: string,
    windowId: number,
    work: (signal: AbortSignal) => Promise<Result>,
  ): Promise<Result> {
    const controller = new AbortController()
    this.batches.set(id, { windowId, controller })
    try {
      return await work(controller.signal)
    } finally {
      this.batches.delete(id)
    }
  }

  /** Whether there was such work to cancel. */
  cancel(id: string, windowId: number): boolean {
    const batch = this.batches.get(id)
    if (batch?.windowId !== windowId) return false
    batch.controller.abort()
    return true
  }
}
