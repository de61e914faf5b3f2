/*
 * Keeps the state of a transfer and sends it to its window, from the first `report` on. The ids of
 * running transfers are shared by all windows, which is what `isTransferring` looks at.
 */
import { randomUUID } from 'node:crypto'
import { transferPushes } from '../../../domain/channels/transfer-channels'
import type { FileTransferProgress } from '../../../domain/files/file-transfers'
import { pushNewest } from '../../../shell/channel'

type Beginning = Pick<FileTransferProgress, 'direction' | 'fileName'> & Partial<FileTransferProgress>

/** Of all windows. */
const running = new Set<string>()

export function isTransferring(): boolean {
  return running.size > 0
}

/** Tells a page how a transfer goes. Each report changes the one before it. */
export function reportFileTransfer(windowId: number, beginning: Beginning) {
  const { id = randomUUID() } = beginning
  let progress: FileTransferProgress = {
    state: 'running',
    transferredBytes: 0,
    totalBytes: 0,
    ...beginning,
    id,
  }
  return {
    id,
    report(change: Partial<FileTransferProgress> = {}): void {
      progress = { ...progress, ...change }
      // Any other state ends the transfer here. Without such a last report, `isTransferring` would
      // stay true.
      if (progress.state === 'running') running.add(id)
      else running.delete(id)
      pushNewest(windowId, transferPushes.onFileTransferProgress, id, progress)
    },
  }
}
