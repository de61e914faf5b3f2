import { requireFolder } from '../files/require-folder'
import type { RequestHandlers } from '../requests/requests'
import type { Layout } from '../workspaces/layout'
import { listHistory } from './list-history'
import { listWorktrees } from './list-worktrees'

export function gitRequests(layout: Layout) {
  const folderOf = async (workspaceId: string) => {
    const { rootPath } = layout.workspace(workspaceId)
    await requireFolder(rootPath)
    return rootPath
  }

  return {
    async listGitWorktrees({ workspaceId, includeChangeSummary }) {
      return { gitWorktreeListing: await listWorktrees(await folderOf(workspaceId), includeChangeSummary) }
    },

    async listGitHistory({ workspaceId, maxCommits }) {
      return { gitHistoryListing: { commits: await listHistory(await folderOf(workspaceId), maxCommits) } }
    },
  } satisfies Partial<RequestHandlers>
}
