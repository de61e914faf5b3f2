import type { SessionTab, Workspace } from '../../../domain/workspaces/snapshot'
import { upsertSessionTab, upsertWorkspace } from '../../../domain/workspaces/snapshot-edits'
import { t } from '../../../locales/i18n'
import { applySnapshotChange } from '../../model/state/snapshot'
import { stillShown } from '../../model/state/still-shown'
import { showErrorToast } from '../../model/toasts/show-toast'

/** An empty name gives the tab its automatic one back. False when it could not be renamed. */
export async function submitTabRename({ id }: SessionTab, name: string): Promise<boolean> {
  const isStillShown = stillShown('machine')
  try {
    const tab = await quilfen.renameSessionTab(id, name.trim())
    if (isStillShown()) applySnapshotChange(snapshot => upsertSessionTab(snapshot, tab))
    return true
  } catch (failure) {
    showErrorToast(t('app.errors.renameTab'), failure)
    return false
  }
}

/** False when it could not be renamed, as with an empty name. */
export async function submitWorkspaceRename({ id }: Workspace, name: string): Promise<boolean> {
  const label = name.trim()
  if (!label) return false
  const isStillShown = stillShown('machine')
  try {
    const workspace = await quilfen.renameWorkspace(id, label)
    if (isStillShown()) applySnapshotChange(snapshot => upsertWorkspace(snapshot, workspace))
    return true
  } catch (failure) {
    showErrorToast(t('app.errors.renameWorkspace'), failure)
    return false
  }
}
