import { lstat } from 'node:fs/promises'
import { join } from 'node:path'
import { Failure } from '../requests/failure'
import { readGit, recordsOf, runGit } from './run-git'

export interface Worktree {
  root: string
  /** What changes are measured against: the head commit, or the empty tree before the first one. */
  base: string
  /** As `readGit`, and without the filters through which Git passes a working file to compare it. */
  read(...words: string[]): Promise<Buffer>
}

export async function worktreeAround(folder: string): Promise<Worktree> {
  const [root, gitFolder, head, keys] = await Promise.all([
    runGit(folder, 'rev-parse', '--show-toplevel').then(withoutLineEnd),
    runGit(folder, 'rev-parse', '--absolute-git-dir').then(withoutLineEnd),
    runGit(folder, 'rev-list', '--max-count=1', '--ignore-missing', 'HEAD', '--').then(withoutLineEnd),
    runGit(folder, 'config', '--list', '--name-only', '-z').then(recordsOf),
  ])
  const base =
    head || withoutLineEnd(await runGit(folder, 'hash-object', '-t', 'tree', '--no-filters', '/dev/null'))
  const withoutFilters = filtersSwitchedOff(keys, folder)
  // The configuration can name any folder as the root, also one in which Git would find another configuration.
  const place = [`--git-dir=${gitFolder}`, `--work-tree=${root}`]
  return { root, base, read: (...words) => readGit(root, [...place, ...withoutFilters, ...words]) }
}

/** Undefined unless a repository of its own starts at exactly this folder, to which no link leads. */
export async function nestedWorktree(folder: string): Promise<Worktree | undefined> {
  if (!(await lstat(join(folder, '.git')).catch(() => undefined))) return undefined
  // One that is damaged, or another user's, must not hide the changes around it.
  const worktree = await worktreeAround(folder).catch(() => undefined)
  return worktree?.root === folder ? worktree : undefined
}

/** The user's own too: that of Git LFS, for one, runs commands from the repository's configuration. */
function filtersSwitchedOff(keys: string[], folder: string): string[] {
  const filterKeys = keys.filter(key => key.startsWith('filter.'))
  // Neither "=" nor a byte that is not text can be part of a key on the command line.
  if (filterKeys.some(key => /[=\ufffd]/.test(key))) {
    throw new Failure('GIT_FAILED', `${folder}: this repository has a filter that cannot be switched off`)
  }
  return filterKeys.flatMap(key => ['-c', `${key}=`])
}

function withoutLineEnd(output: string): string {
  return output.replace(/\n$/, '')
}
