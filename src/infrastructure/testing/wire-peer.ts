import type { Duplex } from 'node:stream'
import { encodeFrame, FrameReader } from '../wire/frame'
import {
  decodeWirePayload,
  encodeWirePayload,
  loadWireType,
  resolveProtocolSchemaPath,
} from '../wire/wire-message'

// biome-ignore lint/suspicious/noExplicitAny: tests read messages of every kind and compare what they find
export type WireRecord = Record<string, any>

/** For tests: one end of a control connection. It speaks plain records and does nothing by itself. */
export class WirePeer {
  private readonly wireType = loadWireType(resolveProtocolSchemaPath())
  private readonly received: WireRecord[] = []
  private ended = false
  private wake = () => {}

  constructor(readonly stream: Duplex) {
    const frames = new FrameReader()
    stream.on('data', chunk => {
      for (const payload of frames.read(chunk)) this.received.push(decodeWirePayload(this.wireType, payload))
      this.wake()
    })
    stream.on('close', () => {
      this.ended = true
      this.wake()
    })
    // The other end may break off at any time.
    stream.on('error', () => {})
  }

  /** Several messages go out in one piece. */
  send(...messages: WireRecord[]): void {
    this.stream.write(Buffer.concat(messages.map(message => this.frame(message))))
  }

  frame(message: WireRecord): Buffer {
    return encodeFrame(encodeWirePayload(this.wireType, message))
  }

  /** The next message from the other end, undefined when the connection has ended. */
  async next(): Promise<WireRecord | undefined> {
    while (this.received.length === 0 && !this.ended) {
      await new Promise<void>(resolve => {
        this.wake = resolve
      })
    }
    return this.received.shift()
  }
}
