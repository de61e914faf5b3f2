export interface FileEntry {
  path: string
  name: string
  isDirectory: boolean
  isSymlink: boolean
  symlinkTarget: string
  size: string
  modifiedAtUnixMs: string
}

export interface ResolvedFileEntry extends FileEntry {
  /** With every link resolved. Empty when the path leads nowhere. */
  resolvedPath: string
}

export interface DirectoryListing {
  path: string
  entries: FileEntry[]
}

export interface FileSearchResult {
  entries: FileEntry[]
  truncated: boolean
  unreadablePaths: string[]
}

export interface CodeSearchRule {
  extensions: string[]
  patterns: string[]
}

export interface CodeSearchResult {
  matches: CodeSearchMatch[]
  truncated: boolean
}

export interface CodeSearchMatch {
  path: string
  line: number
  text: string
  rule: number
  pattern: number
}

/** Of a larger file, services give no content. */
export const LARGEST_SHOWN_BYTES = 16 * 1024 * 1024

export interface FileContent {
  logicalPath: string
  /** With every link resolved. An open document keeps that of the file that was opened, empty while it is unknown. */
  resolvedPath: string
  revision: string
  content: Uint8Array
  contentType: string
  editable: boolean
  editableReason: string
  hasUtf8Bom: boolean
  lineEnding: string
  size: string
  modifiedAtUnixMs: string
}

export interface SaveFileResult {
  conflict: boolean
  confirmationToken: string
  revision: string
  /** Where the text has gone or, after a conflict, would go. Earlier services do not tell, and send none. */
  resolvedPath: string
}
