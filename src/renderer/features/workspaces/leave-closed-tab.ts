import type { FocusTarget } from '../../../domain/workspaces/focus-target'
import { type OpenViews, resolveFocusTarget } from '../../../domain/workspaces/focus-target'
import type { ServiceSnapshot } from '../../../domain/workspaces/snapshot'
import { removeSessionTab } from '../../../domain/workspaces/snapshot-edits'
import { sameView, type ViewRef } from '../../../domain/workspaces/view-history'
import { show } from '../../model/selection/front-view'
import { frontViewOf, frontViewRef, showNextViewAfterClose } from '../../model/selection/view-history'
import { shell } from '../../model/state/shell-store'
import { applySnapshotChange } from '../../model/state/snapshot'
import { temporaryTabReturnViews } from './temporary-terminal'

/** Takes a tab that is closed out of the window. If it was in front, what the user saw before comes back. */
export function leaveClosedTab(tabId: string): void {
  const state = shell.getState()
  if (!state.snapshot) return
  const closed: ViewRef = { kind: 'session', id: tabId }
  const remaining = removeSessionTab(state.snapshot, tabId)
  const front = frontViewRef(state)
  if (front && sameView(front, closed) && !returnToPreviousView(tabId, remaining)) {
    showNextViewAfterClose(closed, remaining)
  }
  temporaryTabReturnViews.delete(tabId)
  applySnapshotChange(() => remaining)
}

/** Shows what the user came from when the temporary tab was opened, as far as that still exists. */
function returnToPreviousView(tabId: string, snapshot: ServiceSnapshot): boolean {
  const remembered = temporaryTabReturnViews.get(tabId)
  const target = remembered && resolveFocusTarget(snapshot, remembered, openViews(remembered))
  if (!target) return false
  const { workspaceId, terminal, view } = target
  show(
    { workspaceId, sessionTabId: terminal?.sessionTabId ?? null, paneId: terminal?.paneId ?? null },
    frontViewOf(view),
  )
  return true
}

/** Only the shown workspace tells what is open in it. There, a view that is gone gives way by itself. */
function openViews({ view }: FocusTarget): OpenViews {
  const names = new Set(['path' in view ? view.path : view.id])
  return { browserIds: names, documentPaths: names, diffPaths: names }
}
