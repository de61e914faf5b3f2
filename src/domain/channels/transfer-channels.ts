import type { FileTransferProgress, UploadResult } from '../files/file-transfers'
import { pushed, request } from './channel'

/** Files on their way between the window's machine and this computer. */
export const transferChannels = {
  /** Asks the user where to save it. The local path is empty when that was canceled. */
  downloadFileToLocal:
    request<(path: string) => { canceled: boolean; localPath: string }>('file:download-to-local'),
  /** Asks the user for the files. */
  uploadFilesFromLocal: request<(folder: string) => UploadResult>('file:upload-from-local'),
  /** One after the other. The first failure ends it, and what has arrived stays. */
  uploadLocalFiles:
    request<(folder: string, localPaths: readonly string[]) => UploadResult>('file:upload-local-files'),
  /** False unless the upload is running and this page has started it. */
  cancelFileTransfer: request<(uploadId: string) => boolean>('file-transfer:cancel'),

  /** A remote file opens as a copy on this computer. */
  openPathInDefaultApplication: request<(path: string) => void>('file:open-in-default-application'),
  /** Removes those copies. */
  clearOpenedFileCache: request<() => void>('file:clear-opened-cache'),
  /** The edited copies that were rescued before there was a page to tell. Only the first to ask gets them. */
  takeRescuedCopies: request<() => string[]>('file:take-rescued-copies'),
}

export const transferPushes = {
  onFileTransferProgress: pushed<FileTransferProgress>('file-transfer:progress'),
  /** The new path of a copy that had been edited and was about to be removed. */
  onCopyRescued: pushed<string>('file:copy-rescued'),
}
