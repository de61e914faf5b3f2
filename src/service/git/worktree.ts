import { lstat } from 'node:fs/promises'
import { join } from 'node:path'
import type { Failure } from '../requests/failure'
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
  const [root, gitFolder, head, filters] = await Promise.all([
    runGit(folder, 'rev-parse', '--show-toplevel').then(withoutLineEnd),
    runGit(folder, 'rev-parse', '--absolute-git-dir').then(withoutLineEnd),
    runGit(folder, 'rev-list', '--max-count=1', '--ignore-missing', 'HEAD', '--').then(withoutLineEnd),
    readFilterSettings(folder),
  ])
  const base =
    head || withoutLineEnd(await runGit(folder, 'hash-object', '-t', 'tree', '--no-filters', '/dev/null'))
  // The configuration can name any folder as the root, also one in which Git would find another configuration.
  const place = [`--git-dir=${gitFolder}`, `--work-tree=${root}`]
  const read = (...words: string[]) =>
    readGit(root, [...place, ...filters.usersOnly, ...words]).catch((failure: Failure) => {
      // A filter's program may be on the PATH of the user's shell, and not on the service's.
      if (failure.code !== 'GIT_FAILED' || filters.none.length === 0) throw failure
      return readGit(root, [...place, ...filters.none, ...words])
    })
  return { root, base, read }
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
