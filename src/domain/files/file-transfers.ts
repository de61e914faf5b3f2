/** How far one transfer has got, or a whole batch of them. */
export interface FileTransferProgress {
  id: string
  direction: 'upload' | 'download'
  fileName: string
  transferredBytes: number
  /** 0 while it is not known. */
  totalBytes: number
  state: 'running' | 'completed' | 'failed' | 'canceled'
  /** Why it has failed, or what a completed one has left out. */
  message?: string
  /** `cancelFileOperations` ends it. */
  cancellable?: true
  failureKind?: 'destination-exists'
}

export interface UploadResult {
  /** The user has chosen no files. */
  canceled: boolean
  uploadedPaths: string[]
}

export interface DownloadEntriesResult {
  canceled: boolean
  results: DownloadedEntry[]
}

export type DownloadedEntry =
  /** There is no copy of one that is left out itself. */
  | { path: string; localPath?: string; leftOut: readonly string[]; error?: undefined }
  | { path: string; error: string }

/** A larger file is copied to this computer only when its user has asked for that. */
export const MOST_UNASKED_BYTES = 100 * 1024 * 1024

/** The error of each entry that had not arrived when the user canceled. */
export const DOWNLOAD_CANCELED = 'Download canceled.'

export function transferPercentage({ state, transferredBytes, totalBytes }: FileTransferProgress): number {
  if (totalBytes === 0) return state === 'completed' ? 100 : 0
  return Math.min(100, Math.round((100 * transferredBytes) / totalBytes))
}
