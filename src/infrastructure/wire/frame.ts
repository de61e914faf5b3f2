import { PROTOCOL_MAJOR } from './protocol-versions'

const FRAME_HEADER_LENGTH = 16
export const MAX_PAYLOAD_LENGTH = 16 * 1024 * 1024
/** A small frame is one write, and so one packet. */
const COPIED_BELOW_BYTES = 256 * 1024

const MAGIC = Buffer.from('QLFN', 'ascii')

/** Header and payload in one buffer. The link to the session keeper has a major of its own. */
export function encodeFrame(payload: Uint8Array, major = PROTOCOL_MAJOR): Buffer {
  return Buffer.concat([frameHeader(payload, major), payload])
}

/** The same bytes for writing to a stream. Fresh memory for a copy would be the dearest step of a file's transfer. */
export function framePieces(payload: Uint8Array): Uint8Array[] {
  return payload.length < COPIED_BELOW_BYTES ? [encodeFrame(payload)] : [frameHeader(payload), payload]
}

function frameHeader(payload: Uint8Array, major = PROTOCOL_MAJOR): Buffer {
  if (payload.length > MAX_PAYLOAD_LENGTH) throw new Error('Control payload exceeds the 16 MiB limit.')
  const header = Buffer.allocUnsafe(FRAME_HEADER_LENGTH).fill(0)
  header.set(MAGIC)
  header.writeUInt16BE(major, 4)
  header.writeUInt32BE(payload.length, 12)
  return header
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

/** Cuts a byte stream into payloads, whatever pieces it arrives in. Every byte is copied once. */
export class FrameReader {
  private readonly header = Buffer.alloc(FRAME_HEADER_LENGTH)
  /** What is being filled: the header or the payload behind it. */
  private part = this.header
  private filled = 0

  constructor(private readonly major = PROTOCOL_MAJOR) {}

  /** More of a message is on its way. */
  get isAmidMessage(): boolean {
    return this.part !== this.header || this.filled > 0
  }

  /** The payloads completed by this chunk, in order. A bad header throws before its payload has arrived. */
  *read(chunk: Uint8Array): Generator<Buffer> {
    let used = 0
    while (true) {
      const piece = chunk.subarray(used, used + this.part.length - this.filled)
      this.part.set(piece, this.filled)
      this.filled += piece.length
      used += piece.length
      if (this.filled < this.part.length) return

      const complete = this.part
      this.filled = 0
      if (complete === this.header) {
        this.part = Buffer.allocUnsafe(readPayloadLength(complete, this.major))
      } else {
        this.part = this.header
        yield complete
      }
    }
  }
}
