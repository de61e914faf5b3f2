import type { Stats } from 'node:fs'
import { lstat, readlink, stat } from 'node:fs/promises'
import { basename } from 'node:path'
import type { FileEntry } from '../../domain/files/file-records'

interface Link {
  target: string
  leadsToFolder: boolean
}

/** A link that is not followed counts as a file. */
export async function readFileEntry(path: string, followsLink = true): Promise<FileEntry> {
  const found = await lstat(path)
  if (!found.isSymbolicLink()) return toFileEntry(path, found)
  return toFileEntry(path, found, {
    target: await readlink(path),
    leadsToFolder: followsLink && (await leadsToFolder(path)),
  })
}

/** Size and time are a link's own, but a link to a folder counts as a folder. */
export function toFileEntry(path: string, found: Stats, link?: Link): FileEntry {
  return {
    path,
    name: basename(path) || path,
    isDirectory: link ? link.leadsToFolder : found.isDirectory(),
    isSymlink: link !== undefined,
    symlinkTarget: link?.target ?? '',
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
