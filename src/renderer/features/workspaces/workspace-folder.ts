import type { Workspace } from '../../../domain/workspaces/snapshot'
import { upsertWorkspace } from '../../../domain/workspaces/snapshot-edits'
import { findWorkspaceInSnapshot } from '../../../domain/workspaces/snapshot-lookups'
import { t } from '../../../locales/i18n'
import { hideRecoveryPrompt } from '../../model/folders/missing-folder'
import { shell } from '../../model/state/shell-store'
import { applySnapshotChange } from '../../model/state/snapshot'
import { stillShown } from '../../model/state/still-shown'
import { showErrorToast } from '../../model/toasts/show-toast'
import { changeFolderDialog, newWorkspaceDialog, workspaceMenu } from './workspace-popups'

/** Lets the user choose another folder, beginning in the present one if it is still there. */
export async function checkWorkspaceFolder({ id }: Workspace): Promise<void> {
  const isStillShown = stillShown('machine')
  try {
    const { rootPath, available } = await quilfen.getWorkspaceDirectory(id)
    const { snapshot, connectionState } = shell.getState()
    const workspace = findWorkspaceInSnapshot(snapshot, id)
    if (!isStillShown() || connectionState !== 'connected' || workspace?.rootPath !== rootPath) return
    hideRecoveryPrompt()
    changeFolderDialog.open({ workspace, initialPath: available ? rootPath : '' })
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
      shell.setState({ missingFolder: null })
      for (const popup of [newWorkspaceDialog, changeFolderDialog, workspaceMenu]) popup.close()
    },
  )
}
