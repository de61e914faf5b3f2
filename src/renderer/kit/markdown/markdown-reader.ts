import type { Root } from 'hast'
import { patience } from '../timing/patience'
import MarkdownWorker from './markdown-worker?worker'

/** Nobody waits longer for a text. */
const LONGEST_READING_MS = 1500
/** For a whole document. */
const LONGEST_READINGS_MS = 30_000

/** Of a document that has been read. A new one would take several times as long for its first texts. */
let restingWorker: Worker | undefined

/**
 * Reads the texts of a document where the window does not wait for it, until the signal ends it. The time for a text can
 * grow with the square of its length, and more.
 */
export class MarkdownReader {
  readonly #signal: AbortSignal
  #worker: Worker | undefined
  #readingMs = 0

  constructor(signal: AbortSignal) {
    this.#signal = signal
    signal.addEventListener('abort', () => this.#stop())
  }

  /** One at a time: together they would take every processor and gigabytes of memory. */
  async read(text: string): Promise<Root | undefined> {
    if (this.#readingMs > LONGEST_READINGS_MS) return undefined
    const worker = this.#worker ?? (await this.#start())
    const startedAt = performance.now()
    const reading = new AbortController()
    worker.postMessage(text)
    const end = AbortSignal.any([this.#signal, reading.signal])
    const tree = await Promise.race([nextAnswer(worker), patience(LONGEST_READING_MS, end)])
    reading.abort()
    this.#readingMs += performance.now() - startedAt
    if (tree === false) this.#stop()
    return tree || undefined
  }

  end(): void {
    if (!restingWorker) [restingWorker, this.#worker] = [this.#worker, undefined]
    this.#stop()
  }

  #stop(): void {
    this.#worker?.terminate()
    this.#worker = undefined
  }

  async #start(): Promise<Worker> {
    const rested = restingWorker
    restingWorker = undefined
    const worker = rested ?? new MarkdownWorker()
    this.#worker = worker
    if (!rested) await nextAnswer(worker)
    return worker
  }
}

/** False when it has failed. */
function nextAnswer(worker: Worker): Promise<Root | undefined | false> {
  return new Promise(resolve => {
    worker.onmessage = ({ data }) => resolve(data)
    worker.onerror = () => resolve(false)
  })
}
