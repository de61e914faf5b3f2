import { cutChanges } from '../../domain/git/git-status'
import { cleanPath } from '../files/clean-path'
import { requireFolder } from '../files/require-folder'
import { encodeInTurns } from '../requests/encode-in-turns'
import type { RequestHandlers } from '../requests/requests'
import type { Layout } from '../workspaces/layout'
import { listChanges } from './list-changes'
import { listHistory } from './list-history'
import { listWorktrees } from './list-worktrees'
import { openDiff } from './open-diff'
import { worktreeAround } from './worktree'

/** A reply travels on the road of the keys, which wait while a client takes it apart. */
const MOST_LISTED_OF_A_KIND = 3000

export function gitRequests(layout: Layout) {
  const folderOf = async (workspaceId: string) => {
    const { rootPath } = layout.workspace(workspaceId)
    await requireFolder(rootPath)
    return rootPath
  }

  const worktreeOf = async (workspaceId: string, worktreePath: string) => {
    layout.workspace(workspaceId)
    const folder = cleanPath(worktreePath)
    await requireFolder(folder)
    return worktreeAround(folder)
  }

  return {
    async listGitDiffs({ workspaceId, worktreePath }) {
      const changes = await listChanges(await worktreeOf(workspaceId, worktreePath))
      const { entries, ...omitted } = cutChanges(changes, MOST_LISTED_OF_A_KIND)
      return { gitDiffListing: await encodeInTurns('GitDiffListing', omitted, entries) }
    },

    async openGitDiff({ workspaceId, worktreePath, path }) {
      return { gitFileDiff: await openDiff(await worktreeOf(workspaceId, worktreePath), path) }
    },

    async listGitWorktrees({ workspaceId, includeChangeSummary }) {
      return { gitWorktreeListing: await listWorktrees(await folderOf(workspaceId), includeChangeSummary) }
    },

    async listGitHistory({ workspaceId, maxCommits }) {
      return { gitHistoryListing: { commits: await listHistory(await folderOf(workspaceId), maxCommits) } }
    },
  } satisfies Partial<RequestHandlers>
}
