import { createHash } from 'node:crypto'
import { constants, openSync, readSync, write } from 'node:fs'

const BYTES = 2 ** 20

/**
 * The names below which another computer has answered without encryption. Chromium keeps such pages for years, so these
 * are in a file. Each name sets four of its bits, which tell it to nobody, and take no more room however many a site has.
 */
export class NamesElsewhere {
  readonly #bits = new Uint8Array(BYTES)
  readonly #file: number | undefined

  constructor(path: string) {
    try {
      this.#file = openSync(path, constants.O_RDWR | constants.O_CREAT, 0o600)
      readSync(this.#file, this.#bits, 0, BYTES, 0)
    } catch {
      // On a full disk they are forgotten with this process.
    }
  }

  has(name: string): boolean {
    return bitsOf(name).every(([byte, bit]) => this.#bits[byte]! & bit)
  }

  add(name: string): void {
    if (this.has(name)) return
    for (const [byte, bit] of bitsOf(name)) {
      this.#bits[byte]! |= bit
      if (this.#file !== undefined) write(this.#file, this.#bits, byte, 1, byte, () => {})
    }
  }
}

function bitsOf(name: string): [byte: number, bit: number][] {
  const hash = createHash('sha256').update(name).digest()
  return [0, 4, 8, 12].map(start => [hash.readUInt32LE(start) % BYTES, 1 << (hash[start + 3]! >> 5)])
}
