/*
 * Asks about and then closes one workspace. The service first gives the counts for the question
 * and a token for the closing, and the recovery journal tells whether unsaved text would go too.
 * After a yes, the service closes the workspace before the local snapshot drops it. Failures end
 * in a toast, so the returned promise does not reject because of them.
 */
import type { Workspace } from '../../../domain/workspaces/snapshot'
import { removeWorkspace } from '../../../domain/workspaces/snapshot-edits'
import { viewScopeKey } from '../../../domain/workspaces/view-scope'
import { workspaceName } from '../../../domain/workspaces/workspace-name'
import { t } from '../../../locales/i18n'
import { askToConfirm } from '../../model/dialogs/ask-to-confirm'
import { dropTypedOn, typeOnAfter } from '../../model/selection/hold-typing'
import { giveKeyboardToFront } from '../../model/selection/leaf-keyboard'
import { machineId } from '../../model/state/selectors'
import type { ShellState } from '../../model/state/shell-state'
import { shell } from '../../model/state/shell-store'
import { applySnapshotChange } from '../../model/state/snapshot'
import { refusalWhenLeft } from '../../model/state/still-shown'
import { showErrorToast } from '../../model/toasts/show-toast'
import { discardDocumentsAfter } from '../documents/closed-workspaces'
import { unsavedPlaces } from '../documents/recovery-journal'

/** Closes a workspace with all its terminals, always after a question. Its folder stays. */
export function closeWorkspaceWithConfirm(workspace: Workspace): Promise<void> {
  return typeOnAfter(askAndClose(workspace), isShown(workspace))
}

async function askAndClose(workspace: Workspace): Promise<void> {
  const name = workspaceName(workspace)
  // Put together before the first wait, while the selected machine is still the one the workspace
  // was taken from.
  const scope = viewScopeKey(machineId(shell.getState()), workspace.id)
  const refuseWhenLeft = refusalWhenLeft()
  try {
    const { sessionTabCount, paneCount, runningProcessCount, token } = await quilfen.prepareCloseWorkspace(
      workspace.id,
    )
    // Another window keeps its text, and shows it in another workspace.
    const hasUnsavedText = (await unsavedPlaces()).some(place => place.scope === scope && !place.isElsewhere)
    // Comes after both waits and before the question, so the user is not asked about a workspace
    // of a machine that is no longer shown.
    refuseWhenLeft()
    const closing = t('app.confirm.closeWorkspace', {
      name,
      tabs: t('app.confirm.tabCount', { count: sessionTabCount }),
      panes: t('app.confirm.paneCount', { count: paneCount }),
      processes: t('app.confirm.processCount', { count: runningProcessCount }),
    })
    const question = hasUnsavedText ? `${closing}\n\n${t('app.confirm.closeWorkspaceUnsaved')}` : closing
    const title = t('app.sidebar.close', { name })
    if (!(await askToConfirm({ title, question, action: t('common.actions.close') }))) return
    // Read after the question, during which the selection may have changed, and before the
    // removal, which takes the workspace out of the snapshot.
    const wasShown = isShown(workspace)(shell.getState())
    await discardDocumentsAfter(scope, async () => {
      // If this fails, neither the snapshot nor the keyboard is touched.
      await quilfen.closeWorkspace(workspace.id, token)
      applySnapshotChange(snapshot => removeWorkspace(snapshot, workspace.id))
      if (wasShown) giveKeyboardToFront()
    })
  } catch (failure) {
    dropTypedOn()
    showErrorToast(t('app.errors.closeWorkspace'), failure)
  }
}

/**
 * Gives back a test for a state and not an answer, so it serves both typeOnAfter and the direct
 * look before the removal.
 */
function isShown({ id }: Workspace) {
  return ({ selectedWorkspaceId }: ShellState) => selectedWorkspaceId === id
}
