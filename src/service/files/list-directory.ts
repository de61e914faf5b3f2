import { readdir } from 'node:fs/promises'
import { join } from 'node:path'
import type { FileEntry } from '../../domain/files/file-records'
import { encodeInTurns, inPieces } from '../requests/encode-in-turns'
import type { Encoded } from '../requests/requests'
import { SpareThreads } from '../threads/spare-threads'
import type { EntriesCalls } from './entries-thread'
import threadSource from './entries-thread?thread'
import { readFileEntry } from './file-entry'
import { sortInTurns } from './sort-in-turns'

const AT_ONCE = 4
const MANY = 64

const UNKNOWN = { isDirectory: false, isSymlink: false, symlinkTarget: '', size: '0', modifiedAtUnixMs: '0' }

const threads = new SpareThreads<EntriesCalls>(threadSource)

export async function listDirectory(path: string): Promise<Encoded> {
  return encodeInTurns(
    'DirectoryListing',
    { path },
    await sortInTurns(await readEntries(path), foldersFirst()),
  )
}

async function readEntries(folder: string): Promise<FileEntry[]> {
  // Names that are not valid text can come out alike.
  const names = [...new Set(await readdir(folder))]
  const paths = names.map(name => join(folder, name))
  const found = names.length > MANY ? await readMany(paths) : await readFew(paths)
  return found.flatMap((entry, index) =>
    typeof entry === 'string' ? unreadEntry(paths[index]!, names[index]!, entry) : entry,
  )
}

function readMany(paths: string[]): Promise<(FileEntry | string)[]> {
  return threads.use(thread => thread.call('readFileEntries', paths))
}

async function readFew(paths: string[]): Promise<(FileEntry | string)[]> {
  const entries: (FileEntry | string)[] = []
  // A drive that stops answering meanwhile must not take all threads for file work.
  for (const some of inPieces(paths, AT_ONCE)) {
    const reads = some.map(path => readFileEntry(path).catch(({ code }: NodeJS.ErrnoException) => code ?? ''))
    entries.push(...(await Promise.all(reads)))
  }
  return entries
}

/**
 * Nothing for an entry that has just gone. One that cannot be looked at, such as a dead mount or a name that is not
 * valid text, is still there: left out, its folder would seem empty, and a download of it complete.
 */
function unreadEntry(path: string, name: string, code: string): FileEntry[] {
  return code === 'ENOENT' && !name.includes('\ufffd') ? [] : [{ ...UNKNOWN, path, name }]
}

function foldersFirst(): (a: FileEntry, b: FileEntry) => number {
  const { compare } = new Intl.Collator(undefined, { numeric: true })
  return (a, b) => Number(b.isDirectory) - Number(a.isDirectory) || compare(a.name, b.name)
}
