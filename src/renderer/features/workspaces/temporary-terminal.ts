import type { FocusTarget } from '../../../domain/workspaces/focus-target'
import { upsertSessionTab } from '../../../domain/workspaces/snapshot-edits'
import { resolveTerminalSelection } from '../../../domain/workspaces/terminal-selection'
import { t } from '../../../locales/i18n'
import { holdTyping } from '../../model/selection/hold-typing'
import { selectTemporaryTab } from '../../model/selection/select-terminals'
import { frontViewRef } from '../../model/selection/view-history'
import type { ShellState } from '../../model/state/shell-state'
import { shell } from '../../model/state/shell-store'
import { applySnapshotChange } from '../../model/state/snapshot'
import { stillShown } from '../../model/state/still-shown'
import { showErrorToast } from '../../model/toasts/show-toast'

/** Where to return to when a temporary tab closes, by the tab's id. */
export const temporaryTabReturnViews = new Map<string, FocusTarget>()

/** Opens a terminal that belongs to no workspace, and remembers where the user came from. */
export function openTemporaryTerminal(): Promise<void> {
  return holdTyping(openNow())
}

async function openNow(): Promise<void> {
  const state = shell.getState()
  if (state.connectionState !== 'connected') return
  const returnView = currentPlace(state)
  const isStillShown = stillShown('machine')
  try {
    const tab = await quilfen.createTemporaryTab()
    if (!isStillShown()) return
    if (returnView) temporaryTabReturnViews.set(tab.id, returnView)
    applySnapshotChange(snapshot => upsertSessionTab(snapshot, tab))
    selectTemporaryTab(tab)
  } catch (failure) {
    showErrorToast(t('app.errors.createTemporaryTerminal'), failure)
  }
}

function currentPlace(state: ShellState): FocusTarget | null {
  const { snapshot, selectedWorkspaceId: workspaceId, selectedSessionTabId, selectedPaneId } = state
  const view = frontViewRef(state)
  if (!view) return null
  if (!selectedSessionTabId || !selectedPaneId) return { workspaceId, terminal: null, view }
  const selected = { workspaceId, sessionTabId: selectedSessionTabId, paneId: selectedPaneId }
  return { workspaceId, terminal: resolveTerminalSelection(snapshot, selected), view }
}
