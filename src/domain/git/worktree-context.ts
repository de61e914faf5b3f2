import { containsFilePath, relocatedFilePath } from '../files/paths'

interface Place {
  path: string
  realPath?: string
}

/** The deepest worktree around a path without links: one that lies inside another owns what is in it. */
export function findWorktreeForPath<Entry extends Place>(
  listing: { entries: readonly Entry[] } | null | undefined,
  path: string | null | undefined,
): Entry | null {
  if (!listing || !path) return null
  const around = listing.entries.filter(entry => containsFilePath(realPathOf(entry), path))
  return around.sort((a, b) => realPathOf(b).length - realPathOf(a).length)[0] ?? null
}

/** By the links that the worktree's user knows it by. Programs tell their folder, and so their files, without them. */
export function pathInWorktree(listing: { entries: readonly Place[] } | null, path: string): string {
  const worktree = findWorktreeForPath(listing, path)
  return worktree ? relocatedFilePath(path, realPathOf(worktree), worktree.path) : path
}

function realPathOf({ path, realPath }: Place): string {
  return realPath || path
}
