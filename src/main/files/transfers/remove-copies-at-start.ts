import { removeDraggedCopies } from './copy-for-drag'
import type { OpenedFileCache } from './opened-file-cache'

/** Gives where edited copies have been moved, since no window is there yet to hear of them. */
export async function removeCopiesAtStart(
  openedFiles: OpenedFileCache,
  draggedFiles: string,
): Promise<string[]> {
  const rescued: string[] = []
  const onRescued = (path: string) => rescued.push(path)
  const now = Date.now()
  await Promise.all([openedFiles.prune(now, onRescued), removeDraggedCopies(draggedFiles, now, onRescued)])
  return rescued
}
