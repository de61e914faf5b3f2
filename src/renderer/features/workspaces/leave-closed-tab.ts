import type { ServiceSnapshot } from '../../../domain/workspaces/snapshot'
import { removeSessionTab } from '../../../domain/workspaces/snapshot-edits'
import { show } from '../../model/selection/front-view'
import { isPlaceLeft, showNextViewAfterClose, showsTerminals } from '../../model/selection/view-history'
import { shell } from '../../model/state/shell-store'
import { applySnapshotChange } from '../../model/state/snapshot'
import { temporaryTabReturnPlaces } from './temporary-terminal'

/** Takes a tab that is closed out of the window. If it was in front, what the user saw before comes back. */
export function leaveClosedTab(tabId: string): void {
  const { snapshot, selectedSessionTabId, frontView } = shell.getState()
  if (!snapshot) return
  const remaining = removeSessionTab(snapshot, tabId)
  const wasInFront = selectedSessionTabId === tabId && showsTerminals(frontView)
  if (wasInFront && !returnToPreviousPlace(tabId, remaining)) showNextViewAfterClose(remaining)
  temporaryTabReturnPlaces.delete(tabId)
  applySnapshotChange(() => remaining)
}

/** Shows what the user came from when the temporary tab was opened, as far as that still exists. */
function returnToPreviousPlace(tabId: string, snapshot: ServiceSnapshot): boolean {
  const place = temporaryTabReturnPlaces.get(tabId)
  if (!place || !isPlaceLeft(snapshot, place)) return false
  show(place.selection, place.frontView)
  return true
}
