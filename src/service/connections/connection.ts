import { randomUUID } from 'node:crypto'
import type { Socket } from 'node:net'
import { FrameReader, framePieces } from '../../infrastructure/wire/frame'
import { LineWindow } from './line-window'

const SLICE_BYTES = 256 * 1024
const GIVEN_UP_AT_BYTES = 16 * 1024 * 1024
const GIVEN_UP_AFTER_MS = 60_000
const ARRIVAL_TOLD_EVERY_MS = 1000

/**
 * One client's connection. What is sent goes out in order and at once, so whoever makes much of it waits for
 * `whenFree`: replies then never stand behind more than a moment's frames, however slowly the client reads.
 */
export class Connection {
  readonly id = randomUUID()
  /** Set by the first request that carries one. Connections without one transfer files and get no events. */
  attachmentId = ''
  /** When its user last typed or chose a view or a page. */
  usedAt = 0

  /** Undefined for a client that sends no receipts. */
  private line: LineWindow | undefined
  private readonly waiting = new Map<string, () => void>()
  private lastReadAt = 0
  private patience: NodeJS.Timeout | undefined

  constructor(private readonly socket: Socket) {
    socket.on('drain', () => this.runWaiting())
    // A lost client is no fault: its connection closes, and that is all there is to do.
    socket.on('error', () => {})
    socket.on('close', () => {
      clearTimeout(this.patience)
      this.waiting.clear()
    })
  }

  /** Ends the connection at the first frame that cannot be read, or when `receive` throws. */
  onMessage(receive: (payload: Uint8Array) => void): void {
    const frames = new FrameReader()
    let toldAt = Number.NEGATIVE_INFINITY
    this.socket.on('data', chunk => {
      try {
        for (const payload of frames.read(chunk)) receive(payload)
      } catch {
        this.socket.destroy()
        return
      }
      const now = performance.now()
      if (!frames.isAmidMessage || now - toldAt < ARRIVAL_TOLD_EVERY_MS) return
      // The client cannot see what ssh and the network still hold of its message.
      toldAt = now
      this.send(new Uint8Array())
    })
  }

  get isClosed(): boolean {
    return this.socket.destroyed
  }

  onClosed(closed: () => void): void {
    this.socket.on('close', closed)
  }

  close(): void {
    this.socket.destroy()
  }

  send(payload: Uint8Array): void {
    if (this.socket.writableLength === 0) this.lastReadAt = performance.now()
    for (const piece of framePieces(payload)) {
      for (let at = 0; at < piece.length; at += SLICE_BYTES) {
        this.socket.write(piece.subarray(at, at + SLICE_BYTES), () => {
          this.lastReadAt = performance.now()
        })
      }
    }
    if (this.socket.writableLength > GIVEN_UP_AT_BYTES) this.patience ??= this.giveUpLater()
  }

  /** Runs now, or as soon as the client has read what was sent. A later action of the same name replaces it. */
  whenFree(name: string, action: () => void): void {
    if (this.socket.writableNeedDrain || this.line?.isFull(name)) this.waiting.set(name, action)
    else action()
  }

  /** To be called for an event that has just been sent. The next action of this name waits until enough has arrived. */
  noteSent(name: string, sequence: number, bytes: number): void {
    this.line?.note({ sequence, name, bytes, at: performance.now() })
  }

  /** The client has all events up to this one. */
  confirm(sequence: number): void {
    this.line ??= new LineWindow()
    this.line.confirm(sequence, performance.now())
    this.runWaiting()
  }

  private runWaiting(): void {
    const actions = [...this.waiting]
    this.waiting.clear()
    for (const [name, action] of actions) this.whenFree(name, action)
  }

  private giveUpLater(): NodeJS.Timeout {
    return setTimeout(() => {
      this.patience = undefined
      if (this.socket.writableLength <= GIVEN_UP_AT_BYTES) return
      if (performance.now() - this.lastReadAt >= GIVEN_UP_AFTER_MS) this.socket.destroy()
      else this.patience = this.giveUpLater()
    }, GIVEN_UP_AFTER_MS)
  }
}
