import { transferPushes } from '../../../domain/channels/transfer-channels'
import { push } from '../../../shell/channel'
import type { OnRescued } from './cache-entry'

/** Lets the page tell its user where an edited copy has gone. */
export function tellRescue(windowId: number): OnRescued {
  return path => push(windowId, transferPushes.onCopyRescued, path)
}
