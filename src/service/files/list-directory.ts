import { readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { setImmediate as othersHadTheirTurn } from 'node:timers/promises'
import type { FileEntry } from '../../domain/files/file-records'
import {
  encodeWirePayload,
  loadWireType,
  resolveProtocolSchemaPath,
} from '../../infrastructure/wire/wire-message'
import type { Encoded } from '../requests/requests'
import { readFileEntry } from './file-entry'
import { sortInTurns } from './sort-in-turns'

const AT_ONCE = 100

/** A `DirectoryListing`, encoded piece by piece: pieces of a record add up to the whole. */
export async function listDirectory(path: string): Promise<Encoded> {
  const listingType = loadWireType(resolveProtocolSchemaPath(), 'DirectoryListing')
  const pieces = [encodeWirePayload(listingType, { path })]
  for (const entries of inPieces(await sortInTurns(await readEntries(path), foldersFirst()))) {
    pieces.push(encodeWirePayload(listingType, { entries }))
    await othersHadTheirTurn()
  }
  return Buffer.concat(pieces)
}

async function readEntries(path: string): Promise<FileEntry[]> {
  const entries: FileEntry[] = []
  for (const names of inPieces(await readdir(path))) {
    const found = await Promise.all(names.map(name => readFileEntry(join(path, name)).catch(goneMeanwhile)))
    entries.push(...found.filter(entry => entry !== undefined))
  }
  return entries
}

function goneMeanwhile(error: NodeJS.ErrnoException): undefined {
  if (error.code !== 'ENOENT') throw error
}

function foldersFirst(): (a: FileEntry, b: FileEntry) => number {
  const { compare } = new Intl.Collator(undefined, { numeric: true })
  return (a, b) => Number(b.isDirectory) - Number(a.isDirectory) || compare(a.name, b.name)
}

function* inPieces<Item>(items: readonly Item[]): Generator<Item[]> {
  for (let at = 0; at < items.length; at += AT_ONCE) yield items.slice(at, at + AT_ONCE)
}
