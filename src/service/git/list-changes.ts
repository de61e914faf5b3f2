import { join } from 'node:path'
import { containsFilePath } from '../../domain/files/paths'
import type { GitDiffEntry } from '../../domain/git/git-records'
import { LONGEST_PATH } from '../files/clean-path'
import { inPieces } from '../requests/encode-in-turns'
import { countLines, countStagedLines, type LineCounts, OWN_FILES_ONLY } from './count-lines'
import { recordsOf, streamGit } from './run-git'
import { nestedWorktree, type Worktree } from './worktree'

const NESTED_AT_ONCE = 4
/** The answer has to be there after 25 s, and what has begun by then needs some of them on a busy machine. */
const LONGEST_LISTING_MS = 15_000
/** No file has a longer path, but an index can claim any. */
const LONGEST_RECORD = 2 * LONGEST_PATH
const NO_LINES: LineCounts = { additions: 0, deletions: 0 }

/**
 * What differs from the head commit, new files included. Lines are counted in files that Git follows. The changes in
 * a nested repository come behind its own entry, which stands alone when there was no time to look for them.
 */
export async function listChanges(
  worktree: Worktree,
  giveUpAt = Date.now() + LONGEST_LISTING_MS,
): Promise<GitDiffEntry[]> {
  // A diff alone would also name files that were only touched.
  const [status, lines, nested] = await Promise.all([
    worktree.read('status', '--porcelain', '--untracked-files=all', ...OWN_FILES_ONLY),
    // What is wrong with the repository, the status tells. To read a changed file of gigabytes can take minutes.
    countLines(worktree).catch(() => undefined),
    listSubmodules(worktree.root),
  ])
  const records = recordsOf(status)
  // A commit also takes what was staged and is no longer in the folder, which does not differ from the head commit then.
  const isOnlyStaged = (record: string) => /^[A-Z]{2}/.test(record) && lines?.has(record.slice(3)) === false
  const stagedLines = records.some(isOnlyStaged)
    ? await countStagedLines(worktree).catch(() => undefined)
    : undefined
  const changes = new Map<string, GitDiffEntry>()
  // " M name", "?? name", and "?? name/" for a repository that is no submodule.
  for (const record of records) {
    const path = record.slice(3).replace(/\/$/, '')
    if (record.endsWith('/')) nested.add(path)
    // What was only taken out of the index comes twice.
    if (changes.has(path)) continue
    const kind = record.startsWith('??') ? 'untracked' : 'modified'
    changes.set(path, { path, status: kind, ...(lines?.get(path) ?? stagedLines?.get(path) ?? NO_LINES) })
  }

  const inNested: GitDiffEntry[][] = []
  for (const paths of inPieces([...nested], NESTED_AT_ONCE)) {
    const lists = paths.map(path => listNested(worktree, path, changes.delete(path), giveUpAt))
    inNested.push(...(await Promise.all(lists)))
  }
  return [...changes.values()].concat(inNested.flat())
}

/** One that is new, or stands at another commit, is a change even with nothing uncommitted in it. */
async function listNested(
  around: Worktree,
  path: string,
  isChanged: boolean,
  giveUpAt: number,
): Promise<GitDiffEntry[]> {
  const folder = join(around.root, path)
  if (Date.now() > giveUpAt) return [{ path, status: 'submodule', ...NO_LINES }]
  // An index can name any place, also the repository itself, which would be listed without end.
  const isInside = folder !== around.root && containsFilePath(around.root, folder)
  const worktree = isInside ? await nestedWorktree(folder) : undefined
  const inside = worktree ? await listChanges(worktree, giveUpAt).catch(() => []) : []
  if (inside.length === 0 && !isChanged) return []
  const entries = inside.map(entry => ({ ...entry, path: `${path}/${entry.path}` }))
  return [{ path, status: 'submodule', ...NO_LINES }, ...entries]
}

/** "160000 id 0<tab>name" among the records of all files, of which there can be millions. */
async function listSubmodules(root: string): Promise<Set<string>> {
  const paths = new Set<string>()
  let rest = Buffer.alloc(0)
  await streamGit(root, ['ls-files', '-z', '--stage'], piece => {
    const records = Buffer.concat([rest, piece])
    const end = records.lastIndexOf(0) + 1
    rest = records.subarray(end, end + LONGEST_RECORD)
    for (let at = records.indexOf('160000 '); at >= 0 && at < end; at = records.indexOf('160000 ', at + 1)) {
      if (at > 0 && records[at - 1] !== 0) continue
      paths.add(records.toString('utf8', records.indexOf('\t', at) + 1, records.indexOf(0, at)))
    }
  })
  return paths
}
