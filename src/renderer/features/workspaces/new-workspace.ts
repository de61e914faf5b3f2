/*
 * Opens the dialog for a new workspace and creates what it asks for. submitNewWorkspace wraps
 * createWorkspaceIn with a toast for failures, while direct callers of createWorkspaceIn get the
 * bare rejection.
 */
import { baseName } from '../../../domain/files/paths'
import type { Workspace } from '../../../domain/workspaces/snapshot'
import { upsertWorkspace } from '../../../domain/workspaces/snapshot-edits'
import { t } from '../../../locales/i18n'
import { isTypingHeld } from '../../model/selection/hold-typing'
import { selectWorkspace } from '../../model/selection/select-terminals'
import { answerAfterTyping } from '../../model/selection/typing-pause'
import { shell } from '../../model/state/shell-store'
import { applySnapshotChange } from '../../model/state/snapshot'
import { stillShown } from '../../model/state/still-shown'
import { showErrorToast } from '../../model/toasts/show-toast'
import { newWorkspaceDialog } from './workspace-popups'

export function openNewWorkspaceDialog(): void {
  // Without a connection nothing opens. What the dialog holds already is passed in again, and an
  // empty object only when it holds nothing.
  if (shell.getState().connectionState === 'connected')
    newWorkspaceDialog.open(newWorkspaceDialog.current() ?? {})
}

/** A failure is for the dialog, too, which stays open with it. */
export async function submitNewWorkspace(label: string, rootPath: string): Promise<void> {
  try {
    // The await keeps a rejection inside this try; returning the promise would skip the toast.
    await createWorkspaceIn(rootPath, label)
  } catch (failure) {
    showErrorToast(t('app.errors.createWorkspace'), failure)
    throw failure
  }
}

/** Creates a workspace, and shows it unless the window has left its machine. */
export async function createWorkspaceIn(rootPath: string, label = baseName(rootPath)): Promise<Workspace> {
  // Taken before the request, to compare with the machine shown when the answer comes.
  const isStillShown = stillShown('machine')
  const workspace = await answerAfterTyping(quilfen.createWorkspace(rootPath, label), isTypingHeld)
  if (isStillShown()) {
    // Goes into the snapshot first, so that the id selected next is found there.
    applySnapshotChange(snapshot => upsertWorkspace(snapshot, workspace))
    selectWorkspace(workspace.id)
  }
  return workspace
}
