const NOTHING = new Uint8Array()

/**
 * Holds the start of a character back until its end has come. The emulator's own decoder drops one that is cut behind
 * a byte 0x80, as dashes and quotes can be.
 */
export class WholeCharacters {
  private held = NOTHING

  take(piece: Uint8Array): Uint8Array {
    const bytes = this.held.length === 0 ? piece : Buffer.concat([this.held, piece])
    const end = endOfWhole(bytes)
    if (end === bytes.length) {
      this.held = NOTHING
      return bytes
    }
    this.held = Uint8Array.from(bytes.subarray(end))
    return bytes.subarray(0, end)
  }
}

/** Where the last character ends that is there as a whole. */
export function endOfWhole(bytes: Uint8Array): number {
  for (let count = 1; count <= Math.min(3, bytes.length); count++) {
    const byte = bytes[bytes.length - count]!
    if (byte < 0x80) break
    if (byte < 0xc0) continue
    const wanted = byte >= 0xf0 ? 4 : byte >= 0xe0 ? 3 : 2
    return count < wanted ? bytes.length - count : bytes.length
  }
  return bytes.length
}
