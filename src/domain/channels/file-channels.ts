import type { DirectoryListing, FileEntry } from '../files/file-records'
import { request } from './channel'

/** Paths are absolute paths on the window's machine. */
export const fileChannels = {
  statPath: request<(path: string) => FileEntry>('file:stat-path'),
  /** The empty path lists the home folder. */
  listDirectory: request<(path: string) => DirectoryListing>('file:list-directory'),
  createDirectory: request<(path: string) => void>('file:create-directory'),
  openPathInDefaultApplication: request<(path: string) => void>('file:open-in-default-application'),
}
