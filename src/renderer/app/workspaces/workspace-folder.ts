import type { Workspace } from '../../../domain/workspaces/snapshot'
import { upsertWorkspace } from '../../../domain/workspaces/snapshot-edits'
import { findWorkspaceInSnapshot } from '../../../domain/workspaces/snapshot-lookups'
import { t } from '../../../locales/i18n'
import { folderKey, selectedWorkspace } from '../state/selectors'
import type { ShellState } from '../state/shell-state'
import { shell } from '../state/shell-store'
import { applySnapshotChange } from '../state/snapshot'
import { stillShown } from '../state/still-shown'
import { showErrorToast } from '../toasts/show-toast'

/** The selected workspace, as long as its folder is known to be gone. */
export function missingFolderWorkspace(state: ShellState): Workspace | undefined {
  const workspace = selectedWorkspace(state)
  return workspace && state.missingFolder?.folderKey === folderKey(workspace) ? workspace : undefined
}

/**
 * Finds out whether the selected workspace's folder is there. If it is not, the user is asked what to do: always, or
 * once for as long as it is missing. False also when the answer is about something that is not shown any more.
 */
export async function verifyWorkspaceFolder(
  workspace: Workspace,
  prompt: 'always' | 'once',
): Promise<boolean> {
  const { rootPath, available } = await quilfen.getWorkspaceDirectory(workspace.id)
  const state = shell.getState()
  const key = folderKey(workspace)
  const selected = selectedWorkspace(state)
  const isShown = selected && folderKey(selected) === key && state.connectionState === 'connected'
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

/** Lets the user choose another folder, beginning in the present one if it is still there. */
export async function checkWorkspaceFolder({ id }: Workspace): Promise<void> {
  const isStillShown = stillShown('machine')
  try {
    const { rootPath, available } = await quilfen.getWorkspaceDirectory(id)
    const { snapshot, connectionState } = shell.getState()
    const workspace = findWorkspaceInSnapshot(snapshot, id)
    if (!isStillShown() || connectionState !== 'connected' || workspace?.rootPath !== rootPath) return
    hideRecoveryPrompt()
    shell.setState({
      openDialog: { kind: 'workspace-folder', workspace, initialPath: available ? rootPath : '' },
    })
  } catch (failure) {
    showErrorToast(t('app.errors.checkWorkspaceFolder'), failure)
  }
}

/** Rejects when another client has changed the folder since the workspace was looked at. */
export async function reassignWorkspaceFolder(
  { id, rootPath }: Workspace,
  newRootPath: string,
): Promise<void> {
  const isStillShown = stillShown('machine')
  const workspace = await quilfen.reassignWorkspaceDirectory(id, rootPath, newRootPath)
  if (isStillShown()) applySnapshotChange(snapshot => upsertWorkspace(snapshot, workspace))
}

/** What was asked about folders over one connection cannot be answered over the next. */
export function closeFolderQuestionsWithConnection(): () => void {
  return shell.subscribe(
    ({ connectionState, activeConnectionId }) => `${connectionState} ${activeConnectionId}`,
    () => {
      const { openDialog, contextMenu } = shell.getState()
      const asksForFolder = openDialog?.kind === 'new-workspace' || openDialog?.kind === 'workspace-folder'
      shell.setState({
        missingFolder: null,
        openDialog: asksForFolder ? null : openDialog,
        contextMenu: contextMenu?.kind === 'workspace' ? null : contextMenu,
      })
    },
  )
}
