/** How far one transfer has got, or a whole batch of them. */
export interface FileTransferProgress {
  id: string
  direction: 'upload' | 'download'
  fileName: string
  transferredBytes: number
  /** 0 while it is not known. */
  totalBytes: number
  state: 'running' | 'completed' | 'failed' | 'canceled'
  message?: string
  /** `cancelFileOperations` ends it. */
  cancellable?: true
}

export interface DownloadEntriesResult {
  canceled: boolean
  results: DownloadedEntry[]
}

export type DownloadedEntry =
  { path: string; localPath: string; error?: undefined } | { path: string; error: string }
