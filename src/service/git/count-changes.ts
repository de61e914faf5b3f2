import { isFolderThere } from '../files/require-folder'
import { listChanges } from './list-changes'
import { worktreeAround } from './worktree'

export const NO_CHANGES = { changedFiles: 0, additions: 0, deletions: 0 }

/** The sums of the list of changes. */
export async function countChanges(folder: string): Promise<typeof NO_CHANGES> {
  // Git remembers a worktree whose folder was deleted, or whose drive is not there.
  if (!(await isFolderThere(folder))) return NO_CHANGES

  const changes = await listChanges(await worktreeAround(folder))
  const sum = (lines: 'additions' | 'deletions') => changes.reduce((total, file) => total + file[lines], 0)
  return { changedFiles: changes.length, additions: sum('additions'), deletions: sum('deletions') }
}
