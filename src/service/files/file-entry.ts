import { lstat, readlink, stat } from 'node:fs/promises'
import { basename } from 'node:path'
import type { FileEntry } from '../../domain/files/file-records'

/** Size and time are a link's own, but a link to a folder counts as a folder. */
export async function readFileEntry(path: string): Promise<FileEntry> {
  const found = await lstat(path)
  const isSymlink = found.isSymbolicLink()
  return {
    path,
    name: basename(path) || path,
    isDirectory: isSymlink ? await leadsToFolder(path) : found.isDirectory(),
    isSymlink,
    symlinkTarget: isSymlink ? await readlink(path) : '',
    size: String(found.size),
    modifiedAtUnixMs: String(Math.trunc(found.mtimeMs)),
  }
}

async function leadsToFolder(path: string): Promise<boolean> {
  return stat(path).then(
    target => target.isDirectory(),
    () => false,
  )
}
