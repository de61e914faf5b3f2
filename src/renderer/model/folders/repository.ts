import type { GitHistoryListing, GitWorktreeEntry, GitWorktreeListing } from '../../../domain/git/git-records'
import { folderKey, selectedWorkspace } from '../state/selectors'
import type { ShellState } from '../state/shell-state'
import { shell } from '../state/shell-store'
import { missingFolderWorkspace } from './missing-folder'

/**
 * What is known of the selected workspace's repository, null while that is nothing. Each works as a selector for
 * `useShell`, too.
 */

export function worktrees(state: ShellState): GitWorktreeListing | null {
  return missingFolderWorkspace(state) ? null : ofSelectedFolder(state, state.worktreesByFolder)
}

export function worktreesError(state: ShellState): string | null {
  return missingFolderWorkspace(state) ? null : ofSelectedFolder(state, state.worktreesErrorByFolder)
}

export function gitHistory(state: ShellState): GitHistoryListing | null {
  return ofSelectedFolder(state, state.gitHistoryByFolder)
}

/** The worktree that the Git views look into: the one that the user has chosen, else the workspace's own. */
export function inspectedWorktree(state: ShellState): GitWorktreeEntry | null {
  const entries = worktrees(state)?.entries ?? []
  const chosenPath = ofSelectedFolder(state, state.chosenWorktreeByFolder)
  const chosen = entries.find(({ path }) => path === chosenPath)
  return chosen ?? entries.find(({ isCurrent }) => isCurrent) ?? entries[0] ?? null
}

/** The folder that the file sidebar looks into. */
export function diffBasePath(state: ShellState): string | null {
  if (missingFolderWorkspace(state)) return null
  return inspectedWorktree(state)?.path ?? selectedWorkspace(state)?.rootPath ?? null
}

export function selectWorktree(path: string): void {
  const workspace = selectedWorkspace(shell.getState())
  if (!workspace) return
  shell.setState(state => ({
    chosenWorktreeByFolder: new Map(state.chosenWorktreeByFolder).set(folderKey(state, workspace), path),
  }))
}

function ofSelectedFolder<Value>(state: ShellState, byFolder: ReadonlyMap<string, Value>): Value | null {
  const workspace = selectedWorkspace(state)
  return (workspace && byFolder.get(folderKey(state, workspace))) ?? null
}
