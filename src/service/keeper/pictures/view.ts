import type { Emulator } from '../emulator/emulator'
import type { EncodedScreen } from './encoded-screen'
import {
  type DeliveredPicture,
  encodeFrame,
  encodeSnapshot,
  hasSameEvaluation,
  hasSameOffsets,
  hasSameScreen,
  hasSameSize,
  type InputProgress,
  type Picture,
  type PictureOwner,
} from './picture'

const FRAME_EVERY_MS = 16
const FLOOD_FRAME_EVERY_MS = 50
const FLOOD_BYTES = 64 * 1024
/** While only the offsets of a scrolled view change. */
const OFFSETS_EVERY_MS = 500
const LONGEST_PENDING_MS = 1000

/** What a view is taken of. */
export interface ViewedTerminal extends PictureOwner {
  readonly emulator: Emulator
  readonly screen: EncodedScreen
  /** How many bytes the program has printed. */
  readonly outputBytes: number
  readonly inputProgress?: InputProgress | undefined
  /** Rises with every picture, also over those of former terminals of the pane. */
  nextSequence(): number
}

/**
 * One client's view of a terminal. The client gets a whole picture first, then changes from exactly the one that it
 * was sent last. One change is on its way at a time; what happens meanwhile goes into the next.
 */
export class View {
  /** The first row shown, counted from the start of the terminal. Undefined follows the output. */
  topRow: number | undefined
  private delivered: DeliveredPicture
  private deliveredAt = 0
  private lookedAt = 0
  private outputSeen = 0
  /** Since when the program has been working on a picture that it wants shown whole. */
  private pendingSince: number | undefined
  private hasChanged = false
  private isFrameOnItsWay = false
  /** The client knows that the size has changed and will ask for the whole picture. */
  private isOutdated = false
  private timer: { at: number; stop: () => void } | undefined

  constructor(
    private readonly terminal: ViewedTerminal,
    private readonly send: (frame: Buffer) => void,
  ) {
    this.delivered = this.numbered(this.look())
  }

  /** Several windows may share a view. They all get the same picture, until it is outdated. */
  snapshot(): Buffer {
    if (this.isOutdated) return this.newSnapshot()
    this.lookedAt = performance.now()
    return encodeSnapshot(this.terminal, this.delivered)
  }

  /** Positive rows go towards the newest output. */
  scroll(rows: number): Buffer {
    const { scrollbackRows, discardedRows } = this.terminal.emulator
    const offset = Math.min(Math.max(this.offset() - rows, 0), scrollbackRows)
    this.topRow = offset > 0 ? discardedRows + scrollbackRows - offset : undefined
    return this.newSnapshot()
  }

  /** To be called after everything that may have changed the picture. */
  changed(): void {
    this.hasChanged = true
    const { isPicturePending } = this.terminal.emulator
    this.pendingSince = isPicturePending ? (this.pendingSince ?? performance.now()) : undefined
    this.sendWhenDue()
  }

  /** The frame on its way has gone out. */
  ready(): void {
    this.isFrameOnItsWay = false
    if (this.hasChanged) this.sendWhenDue()
  }

  close(): void {
    this.timer?.stop()
  }

  private newSnapshot(): Buffer {
    this.isOutdated = false
    this.delivered = this.numbered(this.look())
    return encodeSnapshot(this.terminal, this.delivered)
  }

  private sendWhenDue(): void {
    if (this.isFrameOnItsWay || this.isOutdated) return
    const dueAt = this.dueAt()
    if (dueAt <= performance.now()) this.sendFrame()
    else this.wakeAt(dueAt)
  }

  private dueAt(): number {
    const isFlood = this.terminal.outputBytes - this.outputSeen > FLOOD_BYTES
    const dueAt = this.lookedAt + (isFlood ? FLOOD_FRAME_EVERY_MS : FRAME_EVERY_MS)
    return this.pendingSince === undefined ? dueAt : Math.max(dueAt, this.pendingSince + LONGEST_PENDING_MS)
  }

  private sendFrame(): void {
    const { delivered } = this
    const picture = this.look()
    if (hasSameScreen(delivered, picture) && hasSameEvaluation(delivered, picture)) {
      if (hasSameOffsets(delivered, picture)) {
        // No frame, so the next one need not wait.
        this.lookedAt = this.deliveredAt
        return
      }
      const offsetsDueAt = this.deliveredAt + OFFSETS_EVERY_MS
      if (picture.offsetFromBottom > 0 && performance.now() < offsetsDueAt) {
        this.hasChanged = true
        this.wakeAt(offsetsDueAt)
        return
      }
    }
    this.delivered = this.numbered(picture)
    this.isOutdated = !hasSameSize(delivered, picture)
    this.isFrameOnItsWay = true
    this.send(encodeFrame(this.terminal, delivered, this.delivered))
  }

  /** The earliest time wins: whoever is woken looks again for what is due. */
  private wakeAt(at: number): void {
    if (this.timer && this.timer.at <= at) return
    this.timer?.stop()
    const timeout = setTimeout(
      () => {
        this.timer = undefined
        if (this.hasChanged) this.sendWhenDue()
      },
      Math.ceil(at - performance.now()),
    )
    this.timer = { at, stop: () => clearTimeout(timeout) }
  }

  private look(): Picture {
    this.hasChanged = false
    this.lookedAt = performance.now()
    this.outputSeen = this.terminal.outputBytes
    return { ...this.terminal.screen.picture(this.offset()), inputProgress: this.terminal.inputProgress }
  }

  private numbered(picture: Picture): DeliveredPicture {
    this.deliveredAt = performance.now()
    return { ...picture, sequence: this.terminal.nextSequence() }
  }

  /** The oldest row is shown instead of one that has left the scrollback. */
  private offset(): number {
    const { scrollbackRows, discardedRows } = this.terminal.emulator
    const offset =
      this.topRow === undefined ? 0 : discardedRows + scrollbackRows - Math.max(this.topRow, discardedRows)
    if (offset > 0) return offset
    this.topRow = undefined
    return 0
  }
}
