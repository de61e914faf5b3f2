import { patience } from '../patience'
import TrialWorker from './trial-worker?worker'

/** Nobody waits longer for a text. */
const LONGEST_READING_MS = 1500
/** For a whole document. The window takes at least as long again to draw it. */
const LONGEST_READINGS_MS = 30_000

/** Reads the texts of a document where the window does not wait for it, until the signal ends it. */
export class TrialReader {
  readonly #signal: AbortSignal
  #worker: Worker | undefined
  #readingMs = 0

  constructor(signal: AbortSignal) {
    this.#signal = signal
    signal.addEventListener('abort', () => this.end())
  }

  /** One at a time: together they would take every processor and gigabytes of memory. */
  async canRead(text: string): Promise<boolean> {
    if (this.#readingMs > LONGEST_READINGS_MS) return false
    const worker = this.#worker ?? (await this.#start())
    const startedAt = performance.now()
    const reading = new AbortController()
    worker.postMessage(text)
    const end = AbortSignal.any([this.#signal, reading.signal])
    const isRead = await Promise.race([nextAnswer(worker), patience(LONGEST_READING_MS, end)])
    reading.abort()
    this.#readingMs += performance.now() - startedAt
    if (!isRead) this.end()
    return isRead
  }

  end(): void {
    this.#worker?.terminate()
    this.#worker = undefined
  }

  async #start(): Promise<Worker> {
    const worker = new TrialWorker()
    this.#worker = worker
    await nextAnswer(worker)
    return worker
  }
}

function nextAnswer(worker: Worker): Promise<boolean> {
  return new Promise(resolve => {
    worker.onmessage = () => resolve(true)
    worker.onerror = () => resolve(false)
  })
}
