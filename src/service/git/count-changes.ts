import type { GitWorktreeEntry } from '../../domain/git/git-records'
import { gitChangeTotals } from '../../domain/git/git-status'
import { requireFolder } from '../files/require-folder'
import { listChanges } from './list-changes'
import { worktreeAround } from './worktree'

export const NO_CHANGES = { changedFiles: 0, additions: 0, deletions: 0 }

/** The sums of the list of changes. */
export async function countChanges({
  path,
  prunableReason,
}: Pick<GitWorktreeEntry, 'path' | 'prunableReason'>): Promise<typeof NO_CHANGES> {
  // Git remembers a worktree whose folder was deleted, or whose drive is not there.
  const isInReach = await requireFolder(path).then(
    () => true,
    () => false,
  )
  if (prunableReason || !isInReach) return NO_CHANGES

  const { files, ...lines } = gitChangeTotals(await listChanges(await worktreeAround(path)))
  return { changedFiles: files, ...lines }
}
