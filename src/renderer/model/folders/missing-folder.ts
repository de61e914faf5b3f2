import type { Workspace } from '../../../domain/workspaces/snapshot'
import { folderKey, selectedWorkspace } from '../state/selectors'
import type { ShellState } from '../state/shell-state'
import { shell } from '../state/shell-store'

/** The selected workspace, as long as its folder is known to be gone. */
export function missingFolderWorkspace(state: ShellState): Workspace | undefined {
  const workspace = selectedWorkspace(state)
  return workspace && state.missingFolder?.folderKey === folderKey(state, workspace) ? workspace : undefined
}

/**
 * Finds out whether the selected workspace's folder is there. If it is not, the user is asked what to do: always, or
 * once for as long as it is missing. False also when the answer is about something that is not shown any more.
 */
export async function verifyWorkspaceFolder(
  workspace: Workspace,
  prompt: 'always' | 'once',
): Promise<boolean> {
  const key = folderKey(shell.getState(), workspace)
  const { rootPath, available } = await quilfen.getWorkspaceDirectory(workspace.id)
  const state = shell.getState()
  const selected = selectedWorkspace(state)
  const isShown = selected && folderKey(state, selected) === key && state.connectionState === 'connected'
  if (!isShown || rootPath !== workspace.rootPath) return false

  const isKnown = state.missingFolder?.folderKey === key
  if (available && isKnown) shell.setState({ missingFolder: null })
  if (!available && (prompt === 'always' || !isKnown)) {
    shell.setState({ missingFolder: { folderKey: key, isPromptOpen: true } })
  }
  return available
}

/** Leaves the folder missing for now. */
export function hideRecoveryPrompt(): void {
  shell.setState(({ missingFolder }) => ({
    missingFolder: missingFolder && { ...missingFolder, isPromptOpen: false },
  }))
}

/** The question was about the workspace that was selected, and does not wait for its return. */
export function hideRecoveryPromptWithWorkspace(): () => void {
  return shell.subscribe(({ selectedWorkspaceId }) => selectedWorkspaceId, hideRecoveryPrompt)
}
