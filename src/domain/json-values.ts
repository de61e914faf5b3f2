const COMMA = 0x2c
const LIST = 0x5b
const RECORD = 0x7b
const QUOTE = 0x22
const BACKSLASH = 0x5c

/** Counts the values of a JSON text that may come in pieces: to parse many millions takes a minute and gigabytes. */
export class JsonValues {
  count = 0
  #isInText = false
  #isEscaped = false

  add(piece: Uint8Array): void {
    let { count } = this
    let isInText = this.#isInText
    let isEscaped = this.#isEscaped
    for (const byte of piece) {
      if (isEscaped) isEscaped = false
      else if (byte === QUOTE) isInText = !isInText
      else if (isInText) isEscaped = byte === BACKSLASH
      else if (byte === COMMA || byte === LIST || byte === RECORD) count++
    }
    this.count = count
    this.#isInText = isInText
    this.#isEscaped = isEscaped
  }
}
