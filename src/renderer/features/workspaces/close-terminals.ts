/*
 * Closes panes and tabs on the service and then brings the local snapshot and selection in line.
 * Each closing has two steps: a prepare call reports running programs and gives a token, and the
 * close call sends that token back with the layout version of the tab. Between them the user is
 * asked if a program runs. Around this, withCurrentLayout tries once more after a change from
 * elsewhere, and closeAndTypeOn turns failures into a toast and looks after what is typed
 * meanwhile.
 */
import { isEntityNotFoundError, isStaleLayoutError } from '../../../domain/service/service-failures'
import { workbenchLeafIds } from '../../../domain/workbench/split-tree'
import type { SessionTab } from '../../../domain/workspaces/snapshot'
import { upsertSessionTab } from '../../../domain/workspaces/snapshot-edits'
import { findPaneInSnapshot, findTabInSnapshot } from '../../../domain/workspaces/snapshot-lookups'
import { t } from '../../../locales/i18n'
import { askToConfirm } from '../../model/dialogs/ask-to-confirm'
import { frontLeafId } from '../../model/selection/front-view'
import { dropTypedOn, typeOnAfter } from '../../model/selection/hold-typing'
import { focusPane } from '../../model/selection/select-terminals'
import { tabsInScope } from '../../model/state/selectors'
import { shell } from '../../model/state/shell-store'
import { applySnapshotChange, holdRefreshes, refreshSnapshot } from '../../model/state/snapshot'
import { refusalWhenLeft, stillShown } from '../../model/state/still-shown'
import { showErrorToast } from '../../model/toasts/show-toast'
import { leaveClosedTab } from './leave-closed-tab'
import { tabName } from './tab-name'

/** Closes a pane. If a program runs in it, the user is asked first. */
export async function closePaneWithConfirm(paneId: string): Promise<void> {
  await closeAndTypeOn([paneId], t('app.errors.closePane'), () => closePane(paneId))
}

/** Closes a tab in the same way. True when it is gone, which others may have seen to. */
export async function closeSessionTabWithConfirm(tabId: string): Promise<boolean> {
  // The panes are looked up before the closing starts, as the tab may have left the snapshot by
  // its end. An unknown tab gives an empty list.
  const paneIds = findTabInSnapshot(shell.getState().snapshot, tabId)?.tab.panes.map(({ id }) => id) ?? []
  // The result is undefined after a failure and false after a refusal by the user. Both count as
  // not gone.
  const isGone = await closeAndTypeOn(paneIds, t('app.errors.closeTab'), () => closeSessionTab(tabId))
  return isGone === true
}

/** What is typed on meanwhile is not meant for these panes. */
function closeAndTypeOn<Result>(
  paneIds: readonly (string | null)[],
  failureTitle: string,
  close: () => Promise<Result>,
): Promise<Result | undefined> {
  // The failure is handled here, so callers get undefined and not a rejection.
  const closing = withCurrentLayout(close).catch(failure => {
    dropTypedOn()
    showErrorToast(failureTitle, failure)
    return undefined
  })
  return typeOnAfter(closing, state => paneIds.includes(frontLeafId(state)))
}

/** Closes the tabs of these panes, one after another. The first one that stays open ends it, with false. */
export async function closeTabsOfPanes(paneIds: readonly string[]): Promise<boolean> {
  // Collected once, before the first closing changes the snapshot. A tab with several of the panes
  // appears only once.
  const tabs = tabsInScope(shell.getState()).filter(({ panes }) =>
    panes.some(({ id }) => paneIds.includes(id)),
  )
  const isStillShown = stillShown('machine')
  for (const { id } of tabs) {
    // Looked at before each tab, since the user may turn to another machine while a question is
    // open.
    if (!isStillShown() || !(await closeSessionTabWithConfirm(id))) return false
  }
  return true
}

async function closePane(paneId: string): Promise<void> {
  const tab = findPaneInSnapshot(shell.getState().snapshot, paneId)?.tab
  // A pane that has already left the snapshot needs no closing and raises no error.
  if (!tab) return
  const isStillShown = stillShown('machine')
  const refuseWhenLeft = refusalWhenLeft()
  const { processRunning, token } = await quilfen.prepareClosePane(paneId, tab.layoutVersion)
  // Throws if the window has turned to another machine during the request, so the question is not
  // asked there. After the closing, the quieter check is used, because the pane is gone by then
  // and only the local update must be skipped.
  refuseWhenLeft()
  const isWanted =
    !processRunning ||
    (await askToConfirm({
      title: t('shell.terminal.closePane'),
      question: t('app.confirm.closePane'),
      action: t('common.actions.close'),
    }))
  if (!isWanted) return

  // News of the change can arrive before the answer does. Refreshes wait so that the selection can
  // move on while the old layout still counts.
  await holdRefreshes(async () => {
    const remaining = await quilfen.closePane(paneId, tab.layoutVersion, token)
    if (!isStillShown()) return
    // What remains of the tab. Without a remainder, the pane was the last one and the whole tab is
    // left.
    if (remaining) {
      if (shell.getState().selectedPaneId === paneId) selectPaneBeside(paneId, tab)
      applySnapshotChange(snapshot => upsertSessionTab(snapshot, remaining))
    } else {
      leaveClosedTab(tab.id)
    }
  })
}

/** The keyboard goes next door, not to the other end of the tab. */
function selectPaneBeside(paneId: string, { root }: SessionTab): void {
  const paneIds = root ? workbenchLeafIds(root) : []
  // Of the panes a, b and c, closing c selects b. Closing a looks at index -1, finds nothing and
  // takes b, the second one. A lone pane has no neighbour.
  const neighbourId = paneIds[paneIds.indexOf(paneId) - 1] ?? paneIds[1]
  if (neighbourId) focusPane(neighbourId)
}

async function closeSessionTab(tabId: string): Promise<boolean> {
  const tab = findTabInSnapshot(shell.getState().snapshot, tabId)?.tab
  if (!tab) return true
  const refuseWhenLeft = refusalWhenLeft()
  try {
    const { runningProcessCount, token } = await quilfen.prepareCloseSessionTab(tabId, tab.layoutVersion)
    refuseWhenLeft()
    const isWanted =
      runningProcessCount === 0 ||
      (await askToConfirm({
        title: t('app.sidebar.close', { name: tabName(tab) }),
        question: t('app.confirm.closeTab', { count: runningProcessCount }),
        action: t('common.actions.close'),
      }))
    if (!isWanted) return false
    await holdRefreshes(async () => {
      await quilfen.closeSessionTab(tabId, tab.layoutVersion, token)
      leaveClosedTab(tabId)
    })
  } catch (failure) {
    // A tab that is not found has been closed elsewhere, which counts as success. Other failures,
    // a stale layout among them, go on to withCurrentLayout.
    if (!isEntityNotFoundError(failure)) throw failure
    leaveClosedTab(tabId)
  }
  return true
}

/** Closes once more, with another question if need be, when somebody else has changed the tab meanwhile. */
async function withCurrentLayout<Result>(close: () => Promise<Result>): Promise<Result> {
  // Made before the first attempt, so that the second one is refused if the machine has changed in
  // between.
  const refuseWhenLeft = refusalWhenLeft()
  try {
    return await close()
  } catch (failure) {
    if (!isStaleLayoutError(failure) && !isEntityNotFoundError(failure)) throw failure
    refuseWhenLeft()
    // The closing functions read the layout version from the snapshot at their start, so it must
    // be fresh before the second attempt. If that fails too, the failure goes to the caller.
    await refreshSnapshot()
    return close()
  }
}
