import type { GitDiffListing, GitFileDiff, GitHistoryListing, GitWorktreeListing } from '../git/git-records'
import { request } from './channel'

export const gitChannels = {
  listGitDiffs: request<(workspaceId: string, worktreePath: string) => GitDiffListing>('git:list-diffs'),
  /** The path is relative to the worktree. */
  openGitDiff:
    request<(workspaceId: string, worktreePath: string, path: string) => GitFileDiff>('git:open-diff'),
  /** Outside a repository there are no worktrees and no commits, which is no failure. */
  listGitWorktrees:
    request<(workspaceId: string, includeChangeSummary: boolean) => GitWorktreeListing>('git:list-worktrees'),
  listGitHistory: request<(workspaceId: string, maxCommits: number) => GitHistoryListing>('git:list-history'),
}
