import { containsFilePath } from '../files/paths'
import type { GitWorktreeListing } from '../git/git-records'
import { pathInWorktree } from '../git/worktree-context'
import type { SessionTab, Workspace } from './snapshot'

/** New tabs start where the current one did, as long as that belongs to the workspace. */
export function workingDirectoryForNewTab(
  { rootPath }: Workspace,
  currentTab: SessionTab | null,
  worktrees: GitWorktreeListing | null,
): string {
  if (!currentTab?.workingDirectory) return rootPath
  const directory = pathInWorktree(worktrees, currentTab.workingDirectory)
  const belongs =
    containsFilePath(rootPath, directory) || worktrees?.entries.some(({ path }) => path === directory)
  return belongs ? directory : rootPath
}
