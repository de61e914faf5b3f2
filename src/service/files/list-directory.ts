import { readdir } from 'node:fs/promises'
import { join } from 'node:path'
import type { FileEntry } from '../../domain/files/file-records'
import { encodeInTurns, inPieces } from '../requests/encode-in-turns'
import type { Encoded } from '../requests/requests'
import { readFileEntry } from './file-entry'
import { sortInTurns } from './sort-in-turns'
import { undefinedWhenMissing } from './when-missing'

export async function listDirectory(path: string): Promise<Encoded> {
  return encodeInTurns(
    'DirectoryListing',
    { path },
    await sortInTurns(await readEntries(path), foldersFirst()),
  )
}

async function readEntries(path: string): Promise<FileEntry[]> {
  const entries: FileEntry[] = []
  for (const names of inPieces(await readdir(path))) {
    const found = await Promise.all(
      names.map(name => readFileEntry(join(path, name)).catch(undefinedWhenMissing)),
    )
    entries.push(...found.filter(entry => entry !== undefined))
  }
  return entries
}

function foldersFirst(): (a: FileEntry, b: FileEntry) => number {
  const { compare } = new Intl.Collator(undefined, { numeric: true })
  return (a, b) => Number(b.isDirectory) - Number(a.isDirectory) || compare(a.name, b.name)
}
