import { putNewest } from '../../domain/collections'
import type { InputMarker } from '../../domain/terminals/terminal-requests'

/** More than clients have panes. */
const KEPT_STREAMS = 1000

/**
 * After a break a client sends again what was left without an answer. That may have arrived, or arrive later still over
 * the broken line, and no key may be typed twice.
 */
export class ReceivedInput {
  /** How far each stream has come. */
  private readonly received = new Map<string, number>()

  /** False for what has been taken before. */
  take({ streamId, sequence }: InputMarker): boolean {
    const end = Number(sequence)
    if (end <= (this.received.get(streamId) ?? -1)) return false
    putNewest(this.received, streamId, end, KEPT_STREAMS)
    return true
  }
}
