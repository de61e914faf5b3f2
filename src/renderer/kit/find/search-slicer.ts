/** How long a search may keep the page from everything else. */
const SLICE_MS = 12

/** Lets a search over much data give way to typing and drawing, and end as soon as nobody wants it. */
export class SearchSlicer {
  private deadline = performance.now() + SLICE_MS

  constructor(private readonly signal: AbortSignal) {}

  /** Rejects once the search has been given up. */
  async pause(): Promise<void> {
    this.signal.throwIfAborted()
    if (performance.now() < this.deadline) return
    await nextTask()
    this.signal.throwIfAborted()
    this.deadline = performance.now() + SLICE_MS
  }
}

/** Unlike a timer, a message is not held back when it is one of many. */
function nextTask(): Promise<void> {
  return new Promise(resolve => {
    const { port1, port2 } = new MessageChannel()
    port1.onmessage = () => {
      port1.close()
      resolve()
    }
    port2.postMessage(null)
  })
}
