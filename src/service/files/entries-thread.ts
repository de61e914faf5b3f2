import { lstatSync, readlinkSync, statSync } from 'node:fs'
import type { FileEntry } from '../../domain/files/file-records'
import { answerCalls } from '../threads/answer-calls'
import { toFileEntry } from './file-entry'

/** Entries of a large folder, or the codes of the errors in their place. One after another is quickest for so many. */
const calls = {
  readFileEntries: (paths: string[]) => paths.map(readEntry),
}

export type EntriesCalls = typeof calls

answerCalls(calls)

function readEntry(path: string): FileEntry | string {
  try {
    const found = lstatSync(path)
    if (!found.isSymbolicLink()) return toFileEntry(path, found)
    return toFileEntry(path, found, { target: readlinkSync(path), leadsToFolder: leadsToFolder(path) })
  } catch (error) {
    return (error as NodeJS.ErrnoException).code ?? ''
  }
}

function leadsToFolder(path: string): boolean {
  try {
    return statSync(path).isDirectory()
  } catch {
    return false
  }
}
