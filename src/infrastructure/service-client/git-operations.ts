/*
 * Puts questions about a workspace's worktrees, diffs and history to the service, each as one
 * `read` that names the request and the member of the reply to hand back.
 */
import type { ServiceConnection } from './service-connection'

export function gitOperations(service: ServiceConnection) {
  return {
    listGitDiffs: (workspaceId: string, worktreePath: string) =>
      service.read({ listGitDiffs: { workspaceId, worktreePath } }, 'gitDiffListing'),
    /** The path is relative to the worktree. */
    openGitDiff: (workspaceId: string, worktreePath: string, path: string) =>
      service.read({ openGitDiff: { workspaceId, worktreePath, path } }, 'gitFileDiff'),
    listGitWorktrees: (workspaceId: string, includeChangeSummary: boolean) =>
      service.read({ listGitWorktrees: { workspaceId, includeChangeSummary } }, 'gitWorktreeListing'),
    // `maxCommits` is passed on unchecked, so the caller chooses a sensible bound.
    listGitHistory: (workspaceId: string, maxCommits: number) =>
      service.read({ listGitHistory: { workspaceId, maxCommits } }, 'gitHistoryListing'),
  }
}
