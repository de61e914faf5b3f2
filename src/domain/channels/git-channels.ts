import type { GitHistoryListing, GitWorktreeListing } from '../git/git-records'
import { request } from './channel'

/** Outside a repository there is nothing to list, which is no failure. */
export const gitChannels = {
  listGitWorktrees:
    request<(workspaceId: string, includeChangeSummary: boolean) => GitWorktreeListing>('git:list-worktrees'),
  listGitHistory: request<(workspaceId: string, maxCommits: number) => GitHistoryListing>('git:list-history'),
}
