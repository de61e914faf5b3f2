import { workingDirectoryForNewTab } from '../../../domain/workspaces/new-tab-directory'
import type { SessionTab, Workspace } from '../../../domain/workspaces/snapshot'
import { upsertSessionTab } from '../../../domain/workspaces/snapshot-edits'
import { t } from '../../../locales/i18n'
import { verifyWorkspaceFolder } from '../../model/folders/missing-folder'
import { worktrees } from '../../model/folders/repository'
import { dropTypedOn, holdTyping } from '../../model/selection/hold-typing'
import { watchPresses } from '../../model/selection/leaf-keyboard'
import { focusPane } from '../../model/selection/select-terminals'
import { currentTab, selectedWorkspace } from '../../model/state/selectors'
import { shell } from '../../model/state/shell-store'
import { applySnapshotChange } from '../../model/state/snapshot'
import { stillShown } from '../../model/state/still-shown'
import { showErrorToast } from '../../model/toasts/show-toast'
import { openTemporaryTerminal } from './temporary-terminal'

/** Opens a terminal beside the ones that the window shows. */
export function newTab(): Promise<void> {
  return shell.getState().selectedWorkspaceId ? newTerminalTab() : openTemporaryTerminal()
}

/** Opens a terminal in the selected workspace: in the given folder, else where the current one began. */
export async function newTerminalTab(workingDirectory?: string): Promise<void> {
  const workspace = selectedWorkspace(shell.getState())
  if (!workspace) return
  await holdTyping(() => openSessionTab(workspace, workingDirectory)).catch(failure =>
    reportTabFailure(t('app.errors.createTerminal'), failure, workspace),
  )
}

/** The new tab, in front unless the user has turned to another view. None while the workspace's folder is gone. */
export async function openSessionTab(
  workspace: Workspace,
  workingDirectory?: string,
): Promise<SessionTab | undefined> {
  const state = shell.getState()
  const folder =
    workingDirectory ?? workingDirectoryForNewTab(workspace, currentTab(state) ?? null, worktrees(state))
  const isStillShown = stillShown('workspace')
  const isAwaited = watchPresses()
  if (!(await verifyWorkspaceFolder(workspace, 'always'))) {
    dropTypedOn()
    return undefined
  }
  const tab = await quilfen.createSessionTab(workspace.id, folder)
  if (isStillShown()) {
    applySnapshotChange(snapshot => upsertSessionTab(snapshot, tab))
    if (isAwaited()) focusPane(tab.panes[0]!.id)
  }
  return tab
}

/** A folder that has just gone missing leads to a question of its own. */
export async function reportTabFailure(title: string, failure: unknown, workspace: Workspace): Promise<void> {
  dropTypedOn()
  const isFolderThere = await verifyWorkspaceFolder(workspace, 'always').catch(() => true)
  if (isFolderThere) showErrorToast(title, failure)
}
