import { isFolderThere } from '../files/require-folder'
import { runGit } from './run-git'

export const NO_CHANGES = { changedFiles: 0, additions: 0, deletions: 0 }

/** What differs from the head commit, new files included. Lines are counted in files that Git follows. */
export async function countChanges(worktree: string, head: string): Promise<typeof NO_CHANGES> {
  // Git remembers a worktree whose folder was deleted, or whose drive is not there.
  if (!(await isFolderThere(worktree))) return NO_CHANGES

  const [changed, untracked] = await Promise.all([
    runGit(worktree, 'diff', '--numstat', '-z', '--no-renames', '--no-ext-diff', head || '--cached'),
    runGit(worktree, 'ls-files', '-z', '--others', '--exclude-standard'),
  ])
  // "3<tab>1<tab>name", with "-" for the lines of binary files.
  const files = changed
    .split('\0')
    .filter(Boolean)
    .map(line => line.split('\t'))
  const sum = (column: number) => files.reduce((total, file) => total + (Number(file[column]) || 0), 0)
  return {
    changedFiles: files.length + untracked.split('\0').filter(Boolean).length,
    additions: sum(0),
    deletions: sum(1),
  }
}
