import { lstat, realpath } from 'node:fs/promises'
import { join } from 'node:path'
import { Failure } from '../requests/failure'
import { readFilterSettings } from './filter-settings'
import { readGit, runGit } from './run-git'

export interface Worktree {
  root: string
  /** What changes are measured against: the head commit, or the empty tree before the first one. */
  base: string
  /** As `readGit`, and without the filters that the repository names. */
  read(...words: string[]): Promise<Buffer>
}

export async function worktreeAround(folder: string): Promise<Worktree> {
  const [root, head, filters] = await Promise.all([
    runGit(folder, 'rev-parse', '--show-toplevel').then(withoutLineEnd),
    runGit(folder, 'rev-list', '--max-count=1', '--ignore-missing', 'HEAD', '--').then(withoutLineEnd),
    readFilterSettings(folder),
  ])
  await requireOwnRoot(folder, root)
  const base =
    head || withoutLineEnd(await runGit(folder, 'hash-object', '-t', 'tree', '--no-filters', '/dev/null'))
  const read = (...words: string[]) =>
    readGit(root, [...filters.usersOnly, ...words]).catch((failure: Failure) => {
      // A filter's program may be on the PATH of the user's shell, and not on the service's.
      if (failure.code !== 'GIT_FAILED' || filters.none.length === 0) throw failure
      return readGit(root, [...filters.none, ...words])
    })
  return { root, base, read }
}

/**
 * The settings of a repository can name any folder as its root. Only one in which Git finds the same repository belongs to
 * it: its user would look into another folder, and change that, without knowing.
 */
export async function requireOwnRoot(folder: string, root: string): Promise<void> {
  if (root === (await realpath(folder))) return
  const gitFolderOf = (place: string) => runGit(place, 'rev-parse', '--absolute-git-dir')
  const [own, found] = await Promise.all([gitFolderOf(folder), gitFolderOf(root).catch(() => undefined)])
  if (found !== own)
    throw new Failure('GIT_FAILED', `${folder}: this repository names another folder as its own, ${root}`)
}

/** Undefined unless a repository of its own starts at exactly this folder, to which no link leads. */
export async function nestedWorktree(folder: string): Promise<Worktree | undefined> {
  if (!(await lstat(join(folder, '.git')).catch(() => undefined))) return undefined
  // One that is damaged, or another user's, must not hide the changes around it.
  const worktree = await worktreeAround(folder).catch(() => undefined)
  return worktree?.root === folder ? worktree : undefined
}

function withoutLineEnd(output: string): string {
  return output.replace(/\n$/, '')
}
