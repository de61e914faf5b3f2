export interface GitWorktreeEntry {
  /** By the links through which the workspace's folder was chosen. */
  path: string
  /** Older services leave it empty, and resolve the links in `path`. */
  realPath: string
  branch: string
  head: string
  isMain: boolean
  isCurrent: boolean
  prunableReason: string
  changedFiles: number
  additions: number
  deletions: number
}

export interface GitWorktreeListing {
  repositoryName: string
  repositoryPath: string
  originUrl: string
  hasChangeSummary: boolean
  entries: GitWorktreeEntry[]
}

export interface GitCommit {
  id: string
  parentIds: string[]
  subject: string
  authorName: string
  authorEmail: string
  authoredAtUnixSeconds: string
}

export interface GitHistoryListing {
  commits: GitCommit[]
}

export interface GitDiffEntry {
  path: string
  status: string
  additions: number
  deletions: number
}

export interface GitDiffListing {
  entries: GitDiffEntry[]
  /** A very long list is cut. These count the files that were left out, and their lines. */
  omittedTracked: number
  omittedUntracked: number
  omittedAdditions: number
  omittedDeletions: number
}

export interface GitFileDiff {
  path: string
  oldContent: Uint8Array
  newContent: Uint8Array
  /** Whether it has no contents, because they cannot be compared as text. */
  binary: boolean
  /** Whether their size is the reason. */
  tooLarge: boolean
  /** Whether neither side lacks the file. Otherwise an empty content may stand for none, as older services never tell. */
  onBothSides: boolean
  /** When it was another of these before. */
  newKind: '' | 'file' | 'executable' | 'link'
}
