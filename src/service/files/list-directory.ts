/*
 * Reads a folder, looks at its entries and encodes them as a sorted listing. Small folders are
 * looked at here, a few entries at a time and with a time limit. Large ones go to a spare thread,
 * except for entries that could lead to a drive that does not answer. Both ways turn a failed look
 * into an entry with unknown size and time, or into nothing if the entry has gone.
 */
import type { Dirent } from 'node:fs'
import { readdir } from 'node:fs/promises'
import { join } from 'node:path'
import type { FileEntry } from '../../domain/files/file-records'
import { askDisk, LONGEST_LOOK_MS } from '../../infrastructure/ask-disk'
import { encodeInTurns, inPieces } from '../requests/encode-in-turns'
import { withinTime } from '../requests/failure'
import type { Encoded } from '../requests/requests'
import { SpareThreads } from '../threads/spare-threads'
import { isDraft } from './drafts'
import type { EntriesCalls } from './entries-thread'
import threadSource from './entries-thread?thread'
import { readFileEntry } from './file-entry'
import { silentDrives } from './silent-drives'
import { sortInTurns } from './sort-in-turns'
import { withCommonName } from './with-common-name'

const AT_ONCE = 4
/**
 * A folder of 64 entries is still read here; with 65 a thread takes over.
 */
const MANY = 64
const UNPACKED_AT_ONCE = 500

const UNKNOWN = { symlinkTarget: '', size: '0', modifiedAtUnixMs: '0' }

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
  const found = (await readdir(folder, { withFileTypes: true })).map(withCommonName)
  // One entry per name: of several that come out alike, the last one stays, in the place of the
  // first.
  const listed = new Map(found.map(entry => [entry.name, entry]))
  const entries = [...listed.values()].filter(({ name }) => !isDraft(name))
  if (entries.length <= MANY) return readFew(entries)

  const silent = await silentDrives(folder)
  // The thread looks with synchronous calls, which nothing can cut short, so one dead drive would
  // hold up the whole piece. A link may lead to such a drive from anywhere, hence all links are
  // kept back once any drive is silent.
  const mayBeSilent = (entry: Dirent) =>
    silent.size > 0 && (entry.isSymbolicLink() || silent.has(pathOf(entry)))
  const sound = await readMany(entries.filter(entry => !mayBeSilent(entry)))
  return [...sound, ...(await readFew(entries.filter(mayBeSilent)))]
}

function readMany(listed: Dirent[]): Promise<FileEntry[]> {
  return threads.use(async thread => {
    const entries: FileEntry[] = []
    // What a thread answers is unpacked at once.
    for (const some of inPieces(listed, UNPACKED_AT_ONCE)) {
      const found = await thread.call('readFileEntries', some.map(pathOf))
      // Answers come in the order of the paths, so the index leads back to the entry. A text is an
      // error code, and `flatMap` drops the entries for which `unreadEntry` gives an empty list.
      entries.push(
        ...found.flatMap((entry, index) =>
          typeof entry === 'string' ? unreadEntry(some[index]!, entry) : entry,
        ),
      )
    }
    return entries
  })
}

async function readFew(listed: Dirent[]): Promise<FileEntry[]> {
  const entries: FileEntry[] = []
  for (const some of inPieces(listed, AT_ONCE)) {
    const reads = some.map(entry => {
      const path = pathOf(entry)
      const read = askDisk(path, () => readFileEntry(path))
      // Caught for each entry by itself, so that one failure or timeout does not fail the whole
      // listing.
      return withinTime(read, LONGEST_LOOK_MS).catch(({ code }) => unreadEntry(entry, code))
    })
    entries.push(...(await Promise.all(reads)).flat())
  }
  return entries
}

function pathOf({ parentPath, name }: Dirent): string {
  return join(parentPath, name)
}

/**
 * Nothing for an entry that has just gone. One that cannot be looked at, such as a dead mount or a name that is not
 * valid text, is still there: left out, its folder would seem empty, and a download of it complete.
 */
function unreadEntry(entry: Dirent, code?: string): FileEntry[] {
  const { name } = entry
  // A path with U+FFFD in it may not be the one on the disk, so ENOENT proves nothing there.
  if (code === 'ENOENT' && !name.includes('\ufffd')) return []
  // The kind was read along with the name and needs no further look. A link counts as a file here,
  // even one to a folder.
  const kind = { isDirectory: entry.isDirectory(), isSymlink: entry.isSymbolicLink() }
  return [{ ...UNKNOWN, ...kind, path: pathOf(entry), name }]
}

function foldersFirst(): (a: FileEntry, b: FileEntry) => number {
  const { compare } = new Intl.Collator(undefined, { numeric: true })
  // A folder before a file gives 0 - 1 = -1. Names decide only between two of a kind, and
  // `numeric` puts `file 9` before `file 10`.
  return (a, b) => Number(b.isDirectory) - Number(a.isDirectory) || compare(a.name, b.name)
}
