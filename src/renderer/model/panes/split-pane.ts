/*
 * Splits the selected pane through the service and brings the result into the page. Splits of the
 * same tab are chained, so each starts from the layout the previous one left. A split refused
 * because the tab has changed is tried once more on a fresh snapshot, and a further failure ends
 * in a toast. After each wait the code checks that the tab is still shown before it touches the
 * page.
 */
import { isEntityNotFoundError, isStaleLayoutError } from '../../../domain/service/service-failures'
import type { SessionTab, SplitAxis } from '../../../domain/workspaces/snapshot'
import { upsertSessionTab } from '../../../domain/workspaces/snapshot-edits'
import { findTabInSnapshot } from '../../../domain/workspaces/snapshot-lookups'
import { t } from '../../../locales/i18n'
import { dropTypedOn, holdTyping } from '../selection/hold-typing'
import { watchPresses } from '../selection/leaf-keyboard'
import { focusPane } from '../selection/select-terminals'
import { activeGroup, groupWithLeaf } from '../selection/workbench-groups'
import { currentTab } from '../state/selectors'
import type { ShellState } from '../state/shell-state'
import { shell } from '../state/shell-store'
import { applySnapshotChange, refreshSnapshot } from '../state/snapshot'
import { stillShown } from '../state/still-shown'
import { showErrorToast } from '../toasts/show-toast'

/** The last split that was begun. It may have ended. */
let lastSplit: { tabId: string | undefined; ended: Promise<void> } | undefined

/** Opens a new terminal beside or below the selected pane, and selects it. Quick presses split one after the other. */
export function splitFocusedPane(axis: SplitAxis): Promise<void> {
  const tabId = currentTab(shell.getState())?.id
  const isStillShown = stillShown('tab')
  const before = lastSplit?.tabId === tabId ? lastSplit?.ended : undefined
  // A failed split doesn't break the chain, since splitNow handles failures itself. A queued one
  // is dropped if the user has left the tab, as it would otherwise split whichever tab is shown by
  // then.
  const ended = before ? before.then(() => (isStillShown() ? splitNow(axis) : undefined)) : splitNow(axis)
  lastSplit = { tabId, ended }
  return holdTyping(() => ended)
}

async function splitNow(axis: SplitAxis): Promise<void> {
  const tab = currentTab(shell.getState())
  if (!tab || !canSplit(shell.getState())) return
  const isStillShown = stillShown('tab')
  const isAwaited = watchPresses()
  try {
    const { split, newPaneId } = await splitTab(tab, axis).catch(async failure => {
      if (!isStaleLayoutError(failure) && !isEntityNotFoundError(failure)) throw failure
      // Another client has changed the tab meanwhile.
      const found = findTabInSnapshot(await refreshSnapshot(), tab.id)
      // The tab is gone, so there is nothing to retry and the first failure is reported.
      if (!found) throw failure
      return splitTab(found.tab, axis)
    })
    if (!isStillShown()) return
    applySnapshotChange(snapshot => upsertSessionTab(snapshot, split))
    // The new pane is shown in either case, but takes the focus only if the presses watched since
    // the start still allow it.
    if (isAwaited()) focusPane(newPaneId)
  } catch (failure) {
    dropTypedOn()
    showErrorToast(t('app.errors.splitPane'), failure)
  }
}

/** Whether the active group holds terminals of the current tab. */
export function canSplit(state: ShellState): boolean {
  // The first pane stands for the whole tab. A tab without panes can't be split, which splitTab
  // relies on when it falls back to that pane.
  const paneId = currentTab(state)?.panes[0]?.id
  return paneId !== undefined && groupWithLeaf(state, paneId) === activeGroup(state)
}

async function splitTab(tab: SessionTab, axis: SplitAxis) {
  const { selectedPaneId } = shell.getState()
  const source = tab.panes.find(({ id }) => id === selectedPaneId) ?? tab.panes[0]!
  const expectedLayoutVersion = tab.layoutVersion
  const split = await quilfen.splitPane({ paneId: source.id, axis, expectedLayoutVersion })
  // The service doesn't name the new pane, so it is the one whose id the tab lacked before: with a
  // and b before and a, c, b after, it is c. This needs an up-to-date tab, or another client's
  // pane could be mistaken for it.
  const newPane = split.panes.find(({ id }) => !tab.panes.some(pane => pane.id === id))
  return { split, newPaneId: newPane?.id ?? source.id }
}
