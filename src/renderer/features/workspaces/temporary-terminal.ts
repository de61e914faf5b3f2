/*
 * Opens a terminal outside any workspace and keeps, for each such tab, the place that was in front
 * before. leaveClosedTab reads that place when the tab closes and then deletes it, so the map is
 * shared between the two.
 */
import { upsertSessionTab } from '../../../domain/workspaces/snapshot-edits'
import { t } from '../../../locales/i18n'
import { currentPlace } from '../../model/selection/front-view'
import { dropTypedOn, holdTyping } from '../../model/selection/hold-typing'
import { watchPresses } from '../../model/selection/leaf-keyboard'
import { selectTemporaryTab } from '../../model/selection/select-terminals'
import type { Place } from '../../model/state/shell-state'
import { shell } from '../../model/state/shell-store'
import { applySnapshotChange } from '../../model/state/snapshot'
import { stillShown } from '../../model/state/still-shown'
import { showErrorToast } from '../../model/toasts/show-toast'

/** Where to return to when a temporary tab closes, by the tab's id. */
export const temporaryTabReturnPlaces = new Map<string, Place>()

/** Opens a terminal that belongs to no workspace, and remembers where the user came from. */
export async function openTemporaryTerminal(): Promise<void> {
  if (shell.getState().connectionState === 'connected') await holdTyping(openNow)
}

async function openNow(): Promise<void> {
  // These three are taken before the request, since the user may move on while it runs.
  const origin = currentPlace(shell.getState())
  const isStillShown = stillShown('machine')
  const isAwaited = watchPresses()
  try {
    const tab = await quilfen.createTemporaryTab()
    // The window has turned to another machine, whose snapshot must not get this tab.
    if (!isStillShown()) return
    temporaryTabReturnPlaces.set(tab.id, origin)
    applySnapshotChange(snapshot => upsertSessionTab(snapshot, tab))
    // The tab is listed in either case, but comes to the front only if it is still awaited.
    if (isAwaited()) selectTemporaryTab(tab)
  } catch (failure) {
    dropTypedOn()
    showErrorToast(t('app.errors.createTemporaryTerminal'), failure)
  }
}
