import type {
  CodeSearchResult,
  CodeSearchRule,
  DirectoryListing,
  FileContent,
  FileSearchResult,
  ResolvedFileEntry,
  SaveFileResult,
} from '../files/file-records'
import { request } from './channel'

/** Paths are absolute paths on the window's machine. */
export const fileChannels = {
  statPath: request<(path: string) => ResolvedFileEntry>('file:stat-path'),
  /** The empty path lists the home folder. */
  listDirectory: request<(path: string) => DirectoryListing>('file:list-directory'),
  searchFiles:
    request<(root: string, query: string, includeExcluded: boolean) => FileSearchResult>('file:search'),
  searchCode:
    request<(root: string, word: string, rules: CodeSearchRule[]) => CodeSearchResult>('file:search-code'),

  /** Of a revision that is known, only the beginning may come. */
  openFile: request<(path: string, knownRevision?: string) => FileContent>('file:open'),
  /** The token is that of an earlier answer with a conflict, to write in spite of it. */
  saveFile:
    request<
      (path: string, baseRevision: string, content: Uint8Array, confirmationToken?: string) => SaveFileResult
    >('file:save'),
  createDirectory: request<(path: string) => void>('file:create-directory'),
  moveFile: request<(sourcePath: string, destinationPath: string) => void>('file:move'),
  /** For good, and a folder with everything in it. */
  deleteFile: request<(path: string) => void>('file:delete'),

  /** A page has one watch for each path, however often it asks. It ends with the page or its connection. */
  watchFile: request<(path: string) => void>('file:watch'),
  unwatchFile: request<(path: string) => void>('file:unwatch'),
  watchDirectory: request<(path: string) => void>('file:watch-directory'),
  unwatchDirectory: request<(path: string) => void>('file:unwatch-directory'),

  /** A new private folder on a remote machine, for files that are dropped onto a terminal. */
  createDroppedFileFolder: request<() => string>('file:create-dropped-file-folder'),
}
