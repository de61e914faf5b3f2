import { reorderWorkspaceInSnapshot } from '../../../domain/workspaces/snapshot-edits'
import { t } from '../../../locales/i18n'
import { shell } from '../../model/state/shell-store'
import { applySnapshotChange, refreshSnapshot } from '../../model/state/snapshot'
import { showErrorToast } from '../../model/toasts/show-toast'

/** Puts a workspace before or after another one, at once here and then for every client. */
export async function moveWorkspace(
  workspaceId: string,
  targetWorkspaceId: string,
  before: boolean,
): Promise<void> {
  const { snapshot } = shell.getState()
  const moved = applySnapshotChange(shown =>
    reorderWorkspaceInSnapshot(shown, workspaceId, targetWorkspaceId, before),
  )
  if (moved === snapshot) return
  try {
    await quilfen.reorderWorkspace({ workspaceId, targetWorkspaceId, before })
  } catch (failure) {
    showErrorToast(t('app.errors.moveWorkspace'), failure)
    // Puts it back; without an answer the next refresh does.
    await refreshSnapshot().catch(() => {})
  }
}
