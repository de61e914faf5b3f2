import { readdir } from 'node:fs/promises'
import { join } from 'node:path'
import type { FileEntry } from '../../domain/files/file-records'
import { encodeInTurns, inPieces } from '../requests/encode-in-turns'
import type { Encoded } from '../requests/requests'
import { readFileEntry } from './file-entry'
import { sortInTurns } from './sort-in-turns'

const UNKNOWN = { isDirectory: false, isSymlink: false, symlinkTarget: '', size: '0', modifiedAtUnixMs: '0' }

export async function listDirectory(path: string): Promise<Encoded> {
  return encodeInTurns(
    'DirectoryListing',
    { path },
    await sortInTurns(await readEntries(path), foldersFirst()),
  )
}

async function readEntries(path: string): Promise<FileEntry[]> {
  const entries: FileEntry[] = []
  // Names that are not valid text can come out alike.
  for (const names of inPieces([...new Set(await readdir(path))])) {
    const found = await Promise.all(names.map(name => readListedEntry(path, name)))
    entries.push(...found.filter(entry => entry !== undefined))
  }
  return entries
}

/**
 * Undefined for an entry that has just gone. One that cannot be looked at, such as a dead mount or a name that is not
 * valid text, is still there: left out, its folder would seem empty, and a download of it complete.
 */
function readListedEntry(folder: string, name: string): Promise<FileEntry | undefined> {
  const path = join(folder, name)
  return readFileEntry(path).catch(({ code }: NodeJS.ErrnoException) =>
    code === 'ENOENT' && !name.includes('\ufffd') ? undefined : { ...UNKNOWN, path, name },
  )
}

function foldersFirst(): (a: FileEntry, b: FileEntry) => number {
  const { compare } = new Intl.Collator(undefined, { numeric: true })
  return (a, b) => Number(b.isDirectory) - Number(a.isDirectory) || compare(a.name, b.name)
}
