import { PROTOCOL_MAJOR } from './protocol-versions'

export const FRAME_HEADER_LENGTH = 16
export const MAX_PAYLOAD_LENGTH = 16 * 1024 * 1024

const MAGIC = Buffer.from('QLFN', 'ascii')

/** Header and payload in one buffer. The link to the session keeper has a major of its own. */
export function encodeFrame(payload: Uint8Array, major = PROTOCOL_MAJOR): Buffer {
  if (payload.length > MAX_PAYLOAD_LENGTH) throw new Error('Control payload exceeds the 16 MiB limit.')
  const frame = Buffer.allocUnsafe(FRAME_HEADER_LENGTH + payload.length)
  frame.set(MAGIC)
  frame.writeUInt16BE(major, 4)
  frame.fill(0, 6, 12)
  frame.writeUInt32BE(payload.length, 12)
  frame.set(payload, FRAME_HEADER_LENGTH)
  return frame
}

export function readPayloadLength(header: Uint8Array, major = PROTOCOL_MAJOR): number {
  if (header.length !== FRAME_HEADER_LENGTH) throw new Error('Invalid Quillfen frame header length.')
  const bytes = Buffer.from(header.buffer, header.byteOffset, header.length)
  if (!bytes.subarray(0, 4).equals(MAGIC)) throw new Error('Invalid Quillfen frame magic.')
  if (bytes.readUInt16BE(4) !== major) throw new Error('Unsupported Quillfen protocol major version.')
  const length = bytes.readUInt32BE(12)
  if (length > MAX_PAYLOAD_LENGTH) throw new Error('Control payload exceeds the 16 MiB limit.')
  return length
}

/**
 * Cuts a byte stream into payloads, whatever pieces it arrives in. Chunks wait in a list and are joined once for
 * each frame: a large frame costs no more for coming in many pieces.
 */
export class FrameReader {
  private chunks: Buffer[] = []
  private size = 0
  private payloadLength: number | undefined

  constructor(private readonly major = PROTOCOL_MAJOR) {}

  /** The payloads completed by this chunk, in order. A bad header throws before its payload has arrived. */
  *read(chunk: Uint8Array): Generator<Buffer> {
    this.chunks.push(Buffer.from(chunk.buffer, chunk.byteOffset, chunk.length))
    this.size += chunk.length
    while (true) {
      if (this.payloadLength === undefined) {
        if (this.size < FRAME_HEADER_LENGTH) return
        this.payloadLength = readPayloadLength(this.take(FRAME_HEADER_LENGTH), this.major)
      }
      if (this.size < this.payloadLength) return
      const payload = this.take(this.payloadLength)
      this.payloadLength = undefined
      yield payload
    }
  }

  private take(length: number): Buffer {
    this.size -= length
    const first = this.chunks[0]
    if (first !== undefined && first.length >= length) {
      this.chunks[0] = first.subarray(length)
      return first.subarray(0, length)
    }
    const taken = Buffer.allocUnsafe(length)
    let filled = 0
    let used = 0
    while (filled < length) {
      const next = this.chunks[used]!
      const part = next.subarray(0, length - filled)
      taken.set(part, filled)
      filled += part.length
      if (part.length < next.length) this.chunks[used] = next.subarray(part.length)
      else used += 1
    }
    this.chunks.splice(0, used)
    return taken
  }
}
