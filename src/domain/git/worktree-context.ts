import { containsFilePath } from '../files/paths'
import type { GitWorktreeEntry, GitWorktreeListing } from './git-records'

/** The deepest worktree around the path: one that lies inside another owns what is in it. */
export function findWorktreeForPath(
  listing: GitWorktreeListing | null | undefined,
  path: string | null | undefined,
): GitWorktreeEntry | null {
  if (!listing || !path) return null
  const around = listing.entries.filter(entry => containsFilePath(entry.path, path))
  return around.sort((a, b) => b.path.length - a.path.length)[0] ?? null
}
