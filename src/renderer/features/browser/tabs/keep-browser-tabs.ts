/*
 * Ties the shell's state and the store of browser tabs together in both directions. A current
 * snapshot is taken into the tabs, while a change of the tabs, a snapshot or a new connection
 * starts a save. These saves may overlap freely, since a call for a service that is already being
 * saved returns at once. The returned function ends all that was started here.
 */
import { shallow } from 'zustand/vanilla/shallow'
import { connectedServiceId, isSnapshotCurrent } from '../../../model/state/selectors'
import { shell } from '../../../model/state/shell-store'
import { keepProfileAccess } from '../profile-access/profile-access'
import { browserTabs, leaveBrowserTabs, receiveBrowserSessions, sessionEdits } from './browser-tabs'
import { fetchReviews } from './fetch-reviews'
import { keepFrontBrowserTab } from './front-browser-tab'
import { saveBrowserSessions } from './save-sessions'

/** Follows the browser tabs that all clients of the shown machine share, and saves what the user changes. */
export function keepBrowserTabs(): () => void {
  // The selector builds a new array each time, so without the shallow comparison every change of
  // the shell would count as a new snapshot.
  const stopReceiving = shell.subscribe(
    state => [state.snapshot, isSnapshotCurrent(state), state.activeConnectionId],
    receive,
    { equalityFn: shallow, fireImmediately: true },
  )
  const stopSaving = browserTabs.subscribe(() => void saveBrowserSessions())
  const stopRetrying = shell.subscribe(connectedServiceId, (serviceId, before) => {
    if (before !== null) sessionEdits(before).connectionLost()
    if (serviceId === null) return
    // What could not be saved over the old connection may go through now.
    sessionEdits(serviceId).unblockAll()
    void saveBrowserSessions()
  })
  const stopFollowingFront = keepFrontBrowserTab()
  const stopKeepingAccess = keepProfileAccess()
  return () => {
    stopKeepingAccess()
    stopFollowingFront()
    stopReceiving()
    stopSaving()
    stopRetrying()
  }
}

function receive(): void {
  const state = shell.getState()
  const { snapshot } = state
  if (!snapshot || !isSnapshotCurrent(state)) return
  const { serviceId } = browserTabs.getState()
  // Tabs of another service are left before the new ones are received. At the start there is no
  // service yet, and nothing to leave.
  if (serviceId !== null && serviceId !== snapshot.serviceId) leaveBrowserTabs()
  receiveBrowserSessions(snapshot)
  void fetchReviews(snapshot.serviceId)
  void saveBrowserSessions()
}
