import { matchesAllWords } from '../matches-all-words'
import type { GitDiffEntry, GitDiffListing, GitWorktreeEntry } from './git-records'

export interface GitChangeTotals {
  files: number
  additions: number
  deletions: number
}

const STATUS_ORDER = ['modified', 'untracked', 'submodule']

export function gitChangeTotals(entries: readonly GitDiffEntry[]): GitChangeTotals {
  const sum = (lines: 'additions' | 'deletions') => entries.reduce((total, entry) => total + entry[lines], 0)
  return { files: entries.length, additions: sum('additions'), deletions: sum('deletions') }
}

/** With the files that were left out. */
export function listingTotals(listing: GitDiffListing): GitChangeTotals {
  const { files, additions, deletions } = gitChangeTotals(listing.entries)
  return {
    files: files + listing.omittedTracked + listing.omittedUntracked,
    additions: additions + listing.omittedAdditions,
    deletions: deletions + listing.omittedDeletions,
  }
}

/** Keeps so many tracked and so many untracked files, and counts the rest. Nested repositories all stay. */
export function cutChanges(changes: readonly GitDiffEntry[], most: number): GitDiffListing {
  const entries: GitDiffEntry[] = []
  const tracked: GitDiffEntry[] = []
  const untracked: GitDiffEntry[] = []
  for (const change of changes) {
    const kind = change.status === 'untracked' ? untracked : tracked
    if (change.status === 'submodule' || kind.push(change) <= most) entries.push(change)
  }
  const omitted = gitChangeTotals(tracked.slice(most))
  return {
    entries,
    omittedTracked: omitted.files,
    omittedUntracked: Math.max(0, untracked.length - most),
    omittedAdditions: omitted.additions,
    omittedDeletions: omitted.deletions,
  }
}

/** What a search leaves of a listing. Files that were left out cannot be searched, and count only without one. */
export function groupChanges(listing: GitDiffListing, search: string) {
  const matching = listing.entries.filter(({ path }) => matchesAllWords(path, search))
  const outermost = outermostChanges(matching)
  const tracked = outermost.filter(({ status }) => status !== 'untracked')
  const untracked = outermost.filter(({ status }) => status === 'untracked')
  const isWhole = search.trim() === ''
  return {
    matching,
    tracked,
    untracked,
    trackedTotals: isWhole
      ? listingTotals({ ...listing, entries: tracked, omittedUntracked: 0 })
      : gitChangeTotals(tracked),
    untrackedCount: untracked.length + (isWhole ? listing.omittedUntracked : 0),
  }
}

/** The paths that lie in none of the nested repositories among them. */
export function outermostChanges(entries: readonly GitDiffEntry[]): GitDiffEntry[] {
  const nested = entries.filter(({ status }) => status === 'submodule').map(({ path }) => `${path}/`)
  return entries.filter(({ path }) => !nested.some(folder => path.startsWith(folder)))
}

export function changesInside(entries: readonly GitDiffEntry[], repositoryPath: string): GitDiffEntry[] {
  return entries.filter(({ path }) => path.startsWith(`${repositoryPath}/`))
}

export function sortGitDiffs(entries: readonly GitDiffEntry[]): GitDiffEntry[] {
  const rank = ({ status }: GitDiffEntry) =>
    STATUS_ORDER.includes(status) ? STATUS_ORDER.indexOf(status) : STATUS_ORDER.length
  return entries.toSorted((a, b) => rank(a) - rank(b) || a.path.localeCompare(b.path))
}

export function gitDiffMarker(status: string) {
  if (status === 'untracked') return { letter: 'U', labelKey: 'files.git.marker.untracked' } as const
  if (status === 'submodule') return { letter: 'S', labelKey: 'files.git.marker.submodule' } as const
  return { letter: 'M', labelKey: 'files.git.marker.modified' } as const
}

export function splitGitPath(path: string): { directory: string; name: string } {
  const slash = path.lastIndexOf('/')
  return { directory: path.slice(0, Math.max(0, slash)), name: path.slice(slash + 1) }
}

export function orderGitWorktrees(
  entries: readonly GitWorktreeEntry[],
  currentPath: string,
): GitWorktreeEntry[] {
  const rank = ({ path, isMain }: GitWorktreeEntry) => (path === currentPath ? 0 : isMain ? 1 : 2)
  return entries.toSorted((a, b) => rank(a) - rank(b) || a.branch.localeCompare(b.branch))
}
