/*
 * Answers the Git requests of clients. A handler first looks up the workspace and requires the
 * folder to be there, and only then starts Git. Work that goes through every changed file is
 * handed to a thread, so that the service can go on with other requests; the rest runs in place.
 */
import { cleanPath } from '../files/clean-path'
import { requireFolder } from '../files/require-folder'
import { encodeInTurns } from '../requests/encode-in-turns'
import type { RequestHandlers } from '../requests/requests'
import { SpareThreads } from '../threads/spare-threads'
import type { Layout } from '../workspaces/layout'
import type { GitCalls } from './git-thread'
import threadSource from './git-thread?thread'
import { listHistory } from './list-history'
import { listWorktrees } from './list-worktrees'
import { openDiff } from './open-diff'
import { worktreeAround } from './worktree'

export function gitRequests(layout: Layout) {
  const threads = new SpareThreads<GitCalls>(threadSource)

  const folderOf = async (workspaceId: string) => {
    const { rootPath } = layout.workspace(workspaceId)
    await requireFolder(rootPath)
    return rootPath
  }

  const requireWorktreeFolder = async (workspaceId: string, worktreePath: string) => {
    // The result is not used: a worktree may lie outside the folder of its workspace, so its path
    // comes with the request.
    layout.workspace(workspaceId)
    const folder = cleanPath(worktreePath)
    await requireFolder(folder)
    return folder
  }

  return {
    async listGitDiffs({ workspaceId, worktreePath }) {
      const folder = await requireWorktreeFolder(workspaceId, worktreePath)
      // The entries are split off because there can be thousands, even after the thread has cut
      // them.
      const { entries, ...omitted } = await threads.use(thread => thread.call('listChanges', folder))
      return { gitDiffListing: await encodeInTurns('GitDiffListing', omitted, entries) }
    },

    async openGitDiff({ workspaceId, worktreePath, path }) {
      const folder = await requireWorktreeFolder(workspaceId, worktreePath)
      // The path counts from the root of the worktree around the folder, so that has to be found
      // first.
      return { gitFileDiff: await openDiff(await worktreeAround(folder), path) }
    },

    async listGitWorktrees({ workspaceId, includeChangeSummary }) {
      const folder = await folderOf(workspaceId)
      // Only counting reads through the changed files. A plain listing is not worth a thread.
      const listing = includeChangeSummary
        ? threads.use(thread => thread.call('listCountedWorktrees', folder))
        : listWorktrees(folder, false)
      return { gitWorktreeListing: await listing }
    },

    async listGitHistory({ workspaceId, maxCommits }) {
      return { gitHistoryListing: { commits: await listHistory(await folderOf(workspaceId), maxCommits) } }
    },
  } satisfies Partial<RequestHandlers>
}
