import { nextWord } from './next-word'
import './process-frame.css'

/** A busy computer takes seconds to begin a process, which says nothing about what it is for. */
export const LONGEST_START_MS = 20_000

/** A frame with a process of its own. What its page costs, at once or after a while, the window never pays. */
export class ProcessFrame {
  readonly element: HTMLIFrameElement
  /** Whether its page is there. */
  readonly begun: Promise<unknown>

  constructor(element = addHiddenFrame()) {
    this.element = element
    this.begun = this.nextWord(LONGEST_START_MS)
  }

  tell(message: unknown, transfer: Transferable[] = []): void {
    this.element.contentWindow?.postMessage(message, '*', transfer)
  }

  /** Nothing when it takes too long. */
  nextWord<Word>(longestMs: number): Promise<Word | undefined> {
    return nextWord(longestMs, window, this.element.contentWindow)
  }

  remove(): void {
    this.element.remove()
  }
}

function addHiddenFrame(): HTMLIFrameElement {
  const element = document.createElement('iframe')
  element.className = 'process-frame'
  element.src = quilfen.drawingURL()
  document.body.append(element)
  return element
}
