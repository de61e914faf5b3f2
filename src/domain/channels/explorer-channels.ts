import type { FileOperation, FileOperationResult } from '../files/file-operations'
import type { DownloadEntriesResult } from '../files/file-transfers'
import { request } from './channel'

/** Work on many entries at once. It stays with the machine that the window showed when it was asked for. */
export const explorerChannels = {
  /** Answers one result for each operation, in their order. The page makes up the id. */
  runFileOperations:
    request<(id: string, operations: readonly FileOperation[]) => FileOperationResult[]>('file:operations'),
  /** The operation under way is finished, the later ones are not begun. Ends a download, too. */
  cancelFileOperations: request<(id: string) => void>('file:cancel-operations'),
  /** Asks the user for a folder of this computer. */
  downloadFilesToLocal: request<(paths: readonly string[]) => DownloadEntriesResult>('file:download-many'),
  /** Copies remote entries to this computer, from where a drag can take them. Answers the copies' paths. */
  prepareFilesDrag: request<(paths: readonly string[]) => string[]>('file:prepare-drag'),
  /** Keeps what the page drags until the next drag, for the other windows. The page makes up the id. */
  holdDraggedPaths: request<(id: string, paths: readonly string[]) => void>('file:hold-dragged-paths'),
  /** Nothing for any other drag than the last, nor on another machine, where the paths mean other files. */
  readDraggedPaths: request<(id: string) => readonly string[]>('file:read-dragged-paths'),
  revealPathInFinder: request<(path: string) => void>('file:reveal-in-finder'),
}
