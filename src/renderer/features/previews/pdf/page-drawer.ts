import type { PDFPageProxy, RenderTask } from 'pdfjs-dist'
import { patience } from '../../../kit/timing/patience'
import { nextWord } from '../next-word'
import { LONGEST_START_MS } from '../process-frame'
import { type DrawnPage, PageDrawing, type RenderParameters } from './page-drawing'

const LONGEST_DRAWING_MS = 15_000
/** Without a sign of life. */
const LONGEST_SILENCE_MS = 3000

/** Has the process of a document draw its pages. */
export class PageDrawer {
  readonly #process: MessagePort
  readonly #slowPages: Set<number>
  readonly #onStuck: () => void
  /** Whether the process has given a sign of life. */
  #isAwake = false
  #current: PageDrawing | undefined
  /** The page that the process has begun with last. */
  #lastPage = 0

  /** A page that takes too long goes to `slowPages`, which are left out, and needs another process. */
  constructor(process: MessagePort, slowPages: Set<number>, onStuck: () => void) {
    this.#process = process
    this.#slowPages = slowPages
    this.#onStuck = onStuck
  }

  /** In place of the page's own way, by which the window would draw it. */
  render({ pageNumber }: PDFPageProxy, parameters: RenderParameters): RenderTask {
    const drawing = new PageDrawing(pageNumber, parameters, again => void this.#draw(again))
    if (this.#slowPages.has(pageNumber)) drawing.end()
    else void this.#draw(drawing)
    return drawing as unknown as RenderTask
  }

  async #draw(drawing: PageDrawing): Promise<void> {
    const { pageNumber } = drawing.request
    this.#current?.offerPause()
    this.#current = drawing
    const { port1: port, port2: itsPort } = new MessageChannel()
    port.start()
    this.#process.postMessage(drawing.request, [itsPort])

    const over = new AbortController()
    let isSlow = false
    drawing.leave = () => {
      over.abort()
      drawing.leave = () => {}
      if (this.#current === drawing) this.#current = undefined
      port.postMessage('no longer wanted')
    }
    let hasBegun = false
    while (!over.signal.aborted) {
      const longestMs = this.#isAwake ? LONGEST_SILENCE_MS : LONGEST_START_MS
      const word = await nextWord<DrawnPage | 'working'>(longestMs, port)
      if (over.signal.aborted) return
      if (word) {
        this.#isAwake = true
        this.#lastPage = pageNumber
        if (!hasBegun) void patience(LONGEST_DRAWING_MS, over.signal).then(() => (isSlow = true))
        hasBegun = true
      }
      if (!word || isSlow) {
        // The process may still be busy with the page before.
        this.#slowPages.add(this.#lastPage)
        return this.#onStuck()
      }
      if (word === 'working') continue
      drawing.show(word)
      if (word.isWhole) {
        drawing.leave()
        drawing.end()
      } else drawing.offerPause()
    }
  }
}
