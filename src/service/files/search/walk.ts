import { type Dirent, readdirSync } from 'node:fs'
import { childFilePath } from '../../../domain/files/paths'
import { readGit, recordsOf } from '../../git/run-git'
import { withCommonName } from '../with-common-name'

export const LONGEST_SEARCH_MS = 10_000

const USUALLY_IGNORED = new Set(['node_modules', '.venv', 'target', 'dist', 'build'])

/** Shared between threads. It holds 1 once the search is to end. */
export type StopSign = Int32Array

export function isStopped(sign: StopSign): boolean {
  return Atomics.load(sign, 0) === 1
}

export interface Listing {
  /** Ends in "/". */
  folder: string
  /** Undefined when the folder cannot be read. */
  entries: Dirent[] | undefined
}

type IsExcluded = (folder: string, entry: Dirent) => boolean

/** The folders from the root downwards, the nearest first. Links are not followed, and silent drives not read. */
export async function* walk(
  root: string,
  includeExcluded: boolean,
  stop: StopSign,
  silent: Set<string>,
): AsyncGenerator<Listing> {
  const start = childFilePath(root, '')
  const waiting: [string, IsExcluded][] = [[start, includeExcluded ? () => false : isUsuallyExcluded]]
  for (const [folder, around] of waiting) {
    if (isStopped(stop)) return
    const all = silent.has(folder.slice(0, -1)) ? undefined : readEntries(folder)
    const asksGit = !includeExcluded && (folder === start || all?.some(({ name }) => name === '.git'))
    const isExcluded = (asksGit && (await ignoredByGit(folder))) || around
    const entries = all?.filter(entry => !isExcluded(folder, entry))
    for (const entry of entries ?? []) {
      if (entry.isDirectory()) waiting.push([`${folder}${entry.name}/`, isExcluded])
    }
    yield { folder, entries }
  }
}

function readEntries(folder: string): Dirent[] | undefined {
  try {
    return readdirSync(folder, { withFileTypes: true }).map(withCommonName)
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === 'ENOENT' ? [] : undefined
  }
}

function isUsuallyExcluded(_folder: string, entry: Dirent): boolean {
  return entry.name === '.git' || (entry.isDirectory() && USUALLY_IGNORED.has(entry.name))
}

/** Undefined where Git cannot tell, as outside a repository, or not soon enough to leave time for the search. */
async function ignoredByGit(start: string): Promise<IsExcluded | undefined> {
  const words = ['ls-files', '-z', '--others', '--ignored', '--exclude-standard', '--directory']
  const output = await readGit(start, words, LONGEST_SEARCH_MS / 2).catch(() => undefined)
  if (!output) return undefined
  const ignored = new Set(recordsOf(output).map(path => start + path.replace(/\/$/, '')))
  return (folder, { name }) => name === '.git' || ignored.has(folder + name)
}
