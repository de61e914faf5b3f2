/** How the renderer marks what belongs to an answer in several pieces. */
const PIECE = 4
const ENDS = [3, 5]

const MOST_VALUES = 500_000
/** A page full of small print has half of it. Each of its words costs the window an element, and a search another. */
const MOST_TEXT_VALUES = 100_000
const LETTERS_OF_A_VALUE = 2

interface Answer {
  data?: unknown
  chunk?: unknown
  stream?: number
  streamId?: number
}

/**
 * The way of a document to the window, which would stand still over a page with a million links. An answer of such a
 * size is left out, and one in pieces ends there.
 */
export class MeasuredPort {
  readonly #port: MessagePort
  /** How many values are left to the texts, which alone come in pieces. */
  readonly #left = new Map<number, number>()

  constructor(port: MessagePort) {
    this.#port = port
  }

  addEventListener(...listener: Parameters<MessagePort['addEventListener']>): void {
    this.#port.addEventListener(...listener)
  }

  postMessage(answer: Answer, transfer: Transferable[] = []): void {
    const { data, chunk, stream = 0, streamId = 0 } = answer
    const left = this.#left.get(streamId) ?? MOST_TEXT_VALUES
    if (stream === PIECE && left > 0) {
      const rest = left - valuesIn(chunk, left)
      this.#left.set(streamId, rest)
      this.#port.postMessage(rest > 0 ? answer : { ...answer, chunk: undefined, stream: ENDS[0] }, transfer)
    } else if (stream === PIECE || ENDS.includes(stream)) {
      if (left > 0) this.#port.postMessage(answer)
    } else {
      const isSmall = valuesIn(data, MOST_VALUES) < MOST_VALUES
      this.#port.postMessage(
        isSmall ? answer : { ...answer, data: Array.isArray(data) ? [] : null },
        transfer,
      )
    }
  }
}

/** Counts no further than to `most`. */
function valuesIn(answer: unknown, most: number): number {
  const unread = [answer]
  let count = 0
  while (unread.length > 0 && count < most) {
    const value = unread.pop()
    count += typeof value === 'string' ? 1 + value.length / LETTERS_OF_A_VALUE : 1
    if (typeof value === 'object' && value !== null && !ArrayBuffer.isView(value))
      for (const inner of value instanceof Map ? value.values() : Object.values(value)) unread.push(inner)
  }
  return Math.min(count, most)
}
