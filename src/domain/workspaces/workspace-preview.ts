import type { GitWorktreeEntry, GitWorktreeListing } from '../git/git-records'
import { parseWebAddress } from '../web-address'

const WORKSPACE_PREVIEW_WORKTREE_LIMIT = 4

/** As much of a repository as a workspace's card has room for. */
export function workspaceGitPreview({ entries, originUrl, hasChangeSummary }: GitWorktreeListing) {
  const mainFirst = entries.toSorted((a, b) => Number(b.isMain) - Number(a.isMain))
  const worktrees = mainFirst.slice(0, WORKSPACE_PREVIEW_WORKTREE_LIMIT)
  return {
    origin: displayOrigin(originUrl),
    worktrees,
    hiddenWorktrees: entries.length - worktrees.length,
    hasChangeSummary,
  }
}

export function worktreeChangeLabel({ changedFiles, additions, deletions }: GitWorktreeEntry): string {
  // i18n-exempt: short words, the same in every language
  return changedFiles === 0 ? 'Clean' : `${changedFiles} changed · +${additions} −${deletions}`
}

/** Host and path, without the name and password that an address may hold. */
export function displayOrigin(originUrl: string): string {
  const text = originUrl.trim()
  const address = parseWebAddress(text)
  const [, host = address?.host, path = address?.pathname] = /^[^@/\s]+@([^:/\s]+):(.+)$/.exec(text) ?? []
  if (host === undefined || path === undefined) return text
  return `${host}/${path.replace(/^\/+/, '').replace(/\.git$/, '')}`.replace(/\/$/, '')
}
