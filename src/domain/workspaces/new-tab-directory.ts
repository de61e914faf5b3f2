import type { GitWorktreeListing } from '../git/git-records'
import type { SessionTab, Workspace } from './snapshot'

/** New tabs start where the current one did, as long as that belongs to the workspace. */
export function workingDirectoryForNewTab(
  { rootPath }: Workspace,
  currentTab: SessionTab | null,
  worktrees: GitWorktreeListing | null,
): string {
  const directory = currentTab?.workingDirectory
  if (!directory) return rootPath
  const isInside = directory === rootPath || directory.startsWith(`${rootPath.replace(/\/+$/, '')}/`)
  return isInside || worktrees?.entries.some(({ path }) => path === directory) ? directory : rootPath
}
