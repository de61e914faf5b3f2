import { putNewest } from '../../../../domain/collections'
import type { ShellState } from '../../../model/state/shell-state'
import type { TerminalFrame } from './terminal-frame'

/** The last frames of panes, so that a pane shown again has content at once. The least used one gives way. */
class TerminalFrameCache {
  readonly #capacity: number
  /** In the order of their last use. */
  readonly #frames = new Map<string, TerminalFrame>()

  constructor(capacity: number) {
    if (!Number.isInteger(capacity) || capacity < 1) {
      throw new Error('Terminal frame cache capacity must be positive.')
    }
    this.#capacity = capacity
  }

  get(key: string): TerminalFrame | undefined {
    const frame = this.#frames.get(key)
    if (frame) this.set(key, frame)
    return frame
  }

  set(key: string, frame: TerminalFrame): void {
    putNewest(this.#frames, key, frame, this.#capacity)
  }
}

export const terminalFrameCache = new TerminalFrameCache(32)

export function terminalFrameKey({ serviceIdentity }: ShellState, paneId: string): string {
  return `${serviceIdentity?.serviceId}\0${paneId}`
}
