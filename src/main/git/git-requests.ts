/*
 * Answers a page's questions about Git by checking each value and passing it to the client of the
 * machine that the page meant. Where a workspace has no repository, worktrees and history come
 * back empty instead of failing.
 */
import type { gitChannels } from '../../domain/channels/git-channels'
import { isEntityNotFoundError, isNotGitRepositoryError } from '../../domain/service/service-failures'
import { isWholeNumber } from '../../domain/whole-number'
import type { Asker, RequestHandlers } from '../hub/answer-requests'
import { requireAbsolutePath, requireBoolean, requireId, requireText } from '../hub/validators'
import type { SharedConnections } from '../machines/shared-connections'

const MOST_COMMITS = 500

export function gitRequests(connections: SharedConnections): RequestHandlers<typeof gitChannels> {
  const clientOf = (from: Asker) => connections.require(from).client

  return {
    listGitDiffs: (from, workspaceId, worktreePath) =>
      clientOf(from).listGitDiffs(requireId(workspaceId, 'workspaceId'), requireAbsolutePath(worktreePath)),

    openGitDiff: (from, workspaceId, worktreePath, path) => {
      // Checked as plain text of limited length, since this path need not be absolute as the
      // worktree's must be.
      const changed = requireText(path, 1, 4096, 'Invalid git path.')
      const id = requireId(workspaceId, 'workspaceId')
      return clientOf(from).openGitDiff(id, requireAbsolutePath(worktreePath), changed)
    },

    listGitWorktrees: async (from, workspaceId, includeChangeSummary) => {
      const hasChangeSummary = requireBoolean(includeChangeSummary, 'Invalid Git worktree summary option.')
      const id = requireId(workspaceId, 'workspaceId')
      try {
        // Without `await` a rejection would leave the function without passing through the
        // `catch`.
        return await clientOf(from).listGitWorktrees(id, hasChangeSummary)
      } catch (failure) {
        // A missing entity also gives an empty list here, while `listGitHistory` lets that failure
        // through.
        if (!isNotGitRepositoryError(failure) && !isEntityNotFoundError(failure)) throw failure
        return { repositoryName: '', repositoryPath: '', originUrl: '', hasChangeSummary, entries: [] }
      }
    },

    listGitHistory: async (from, workspaceId, maxCommits) => {
      // A limit out of range is refused, not cut down: 501 throws.
      if (!isWholeNumber(maxCommits, 1, MOST_COMMITS)) throw new Error('Invalid Git history limit.')
      const id = requireId(workspaceId, 'workspaceId')
      try {
        return await clientOf(from).listGitHistory(id, maxCommits)
      } catch (failure) {
        if (!isNotGitRepositoryError(failure)) throw failure
        return { commits: [] }
      }
    },
  }
}
