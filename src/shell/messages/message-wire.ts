import { packMessage, unpackMessage } from './message-text'

type Data = string | Uint8Array

/** Larger byte arrays cross in pieces of this size, with other messages between the pieces. */
const PIECE_BYTES = 2 ** 18

/**
 * Carries messages between a window's page and the core. They arrive in the order in which they were posted;
 * only while large byte arrays are on their way, messages of other lanes overtake them.
 */
export class MessageWire {
  readonly #send: (data: Data) => void
  readonly #take: (message: unknown[]) => void
  /** The last message of each lane that is still waiting for its arrays. */
  readonly #waiting = new Map<string, Promise<void>>()
  readonly #pieceTaken = new Map<number, () => void>()
  readonly #arriving = new Map<number, { bytes: Uint8Array; filled: number }>()
  #lastArray = 0
  #bytesAhead: Uint8Array[] = []

  constructor(send: (data: Data) => void, take: (message: unknown[]) => void) {
    this.#send = send
    this.#take = take
  }

  post(lane: string, message: unknown[]): void {
    const { text, bytes } = packMessage(message)
    const earlier = this.#waiting.get(lane)
    if (!earlier && bytes.every(({ length }) => length <= PIECE_BYTES)) {
      for (const array of bytes) this.#send(array)
      this.#send(text)
      return
    }
    // The caller may use its arrays for something else as soon as this returns.
    const copies = bytes.map(array => array.slice())
    const sent = Promise.resolve(earlier).then(() => this.#sendInPieces(text, copies))
    this.#waiting.set(lane, sent)
    sent.then(() => {
      if (this.#waiting.get(lane) === sent) this.#waiting.delete(lane)
    })
  }

  /** Messages are JSON; a letter in front stands for the parts of a message in pieces. */
  receive(data: Data): void {
    if (typeof data !== 'string') {
      this.#bytesAhead.push(data)
      return
    }
    const bytes = this.#bytesAhead
    this.#bytesAhead = []
    switch (data[0]) {
      case 'p':
        this.#takePiece(bytes[0]!, ...(JSON.parse(data.slice(1)) as [number, number]))
        break
      case 't':
        this.#pieceTaken.get(Number(data.slice(1)))?.()
        break
      case 'm': {
        const { arrays, text } = JSON.parse(data.slice(1)) as { arrays: number[]; text: string }
        this.#take(unpackMessage({ text, bytes: arrays.map(array => this.#arrived(array)) }))
        break
      }
      default:
        this.#take(unpackMessage({ text: data, bytes }))
    }
  }

  async #sendInPieces(text: string, bytes: Uint8Array[]): Promise<void> {
    const arrays = []
    for (const whole of bytes) {
      const array = ++this.#lastArray
      arrays.push(array)
      let start = 0
      do {
        const taken = new Promise<void>(resolve => this.#pieceTaken.set(array, resolve))
        this.#send(whole.subarray(start, start + PIECE_BYTES))
        this.#send(`p${JSON.stringify([array, whole.length])}`)
        await taken
        start += PIECE_BYTES
      } while (start < whole.length)
      this.#pieceTaken.delete(array)
    }
    this.#send(`m${JSON.stringify({ arrays, text })}`)
  }

  #takePiece(piece: Uint8Array, array: number, size: number): void {
    const arriving = this.#arriving.get(array) ?? { bytes: new Uint8Array(size), filled: 0 }
    this.#arriving.set(array, arriving)
    arriving.bytes.set(piece, arriving.filled)
    arriving.filled += piece.length
    this.#send(`t${array}`)
  }

  #arrived(array: number): Uint8Array {
    const { bytes } = this.#arriving.get(array)!
    this.#arriving.delete(array)
    return bytes
  }
}
