import { shareReads } from '../../../../domain/share-reads'
import type { ControlLease } from '../../../../domain/terminals/control-lease'
import { type GridSize, isSameSize } from './grid-size'

interface SizeTarget {
  /** The size for which the pane has room. */
  propose(): GridSize | undefined
  lease(): ControlLease | null
  /** While the user drags an edge, every frame would bring another size. */
  isLayoutDragged(): boolean
  /** Sends the size at once, for the input that follows. */
  sendUnder(leaseEpoch: string, size: GridSize): Promise<void>
  /** Sends it as soon as no other pane of the tab has a new one. */
  send(size: GridSize): Promise<void>
}

/** Keeps a terminal at the size for which its pane has room, as long as this window controls it. */
export class TerminalSize {
  readonly #target: SizeTarget
  /** The size that the terminal has, as far as this pane knows. */
  #size: GridSize | undefined
  #prepared: { leaseEpoch: string; sent: Promise<void> } | undefined

  constructor(target: SizeTarget) {
    this.#target = target
  }

  /** Brings the terminal to its size. False when that has to wait for another call. */
  readonly synchronize = shareReads(async () => {
    const lease = this.#target.lease()
    if (lease?.role !== 'CONTROLLER') return lease !== null
    if (this.#target.isLayoutDragged()) return false
    try {
      await this.prepare(lease.epoch)
    } catch {
      return false
    }
    const size = this.#target.propose()
    if (size && !isSameSize(size, this.#size)) {
      this.#size = size
      await this.#target.send(size)
    }
    return true
  })

  /** Sends the size once under each lease. All input under the lease waits for it. */
  prepare(leaseEpoch: string): Promise<void> {
    if (this.#prepared?.leaseEpoch !== leaseEpoch) {
      const prepared = { leaseEpoch, sent: this.#sendUnder(leaseEpoch) }
      this.#prepared = prepared
      prepared.sent.catch(() => {
        if (this.#prepared === prepared) this.#prepared = undefined
      })
    }
    return this.#prepared.sent
  }

  /** Tells the size that the terminal really has, which another window may have set. */
  adopt(size: GridSize): void {
    this.#size = size
  }

  async #sendUnder(leaseEpoch: string): Promise<void> {
    const size = this.#target.propose()
    if (!size) throw new Error('Terminal viewport is unavailable.')
    this.#size = size
    await this.#target.sendUnder(leaseEpoch, size)
  }
}
