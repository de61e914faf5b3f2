import { containsFilePath } from '../files/paths'

/** The deepest worktree around the path: one that lies inside another owns what is in it. */
export function findWorktreeForPath<Entry extends { path: string }>(
  listing: { entries: readonly Entry[] } | null | undefined,
  path: string | null | undefined,
): Entry | null {
  if (!listing || !path) return null
  const around = listing.entries.filter(entry => containsFilePath(entry.path, path))
  return around.sort((a, b) => b.path.length - a.path.length)[0] ?? null
}
