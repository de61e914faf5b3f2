/*
 * Brings a reviewed page in front, either because an agent asks for it or because a closed one is
 * wanted again. Both ways first make sure that the pane still has a living agent, then focus the
 * pane and bring the browser tab forward. The first asks for a fresh snapshot, the second relies
 * on the one in the store.
 */
import type { BrowserReviewRequest } from '../../../../domain/service/service-event'
import { findPaneInSnapshot, hasLiveAgent } from '../../../../domain/workspaces/snapshot-lookups'
import { t } from '../../../../locales/i18n'
import { focusPane } from '../../../model/selection/select-terminals'
import { showUnasked } from '../../../model/selection/show-unasked'
import { shell } from '../../../model/state/shell-store'
import { refreshSnapshot } from '../../../model/state/snapshot'
import { stillShown } from '../../../model/state/still-shown'
import { showErrorToast } from '../../../model/toasts/show-toast'
import { closedReviewBrowsers, reopenBrowserTab } from '../../browser/tabs/browser-tabs'
import { bringBrowserTabInFront } from '../../browser/tabs/open-browser-view'

/** Shows the page that an agent wants to be looked at. Failures are shown. */
export async function openBrowserReview(request: BrowserReviewRequest): Promise<void> {
  const { workspaceId, paneId, browserId } = request
  // Taken before the first await, so that a failure arriving after a change of machine stays
  // unshown.
  const isOnSameMachine = stillShown('machine')
  try {
    const found = findPaneInSnapshot(await refreshSnapshot(), paneId)
    // The temporary tabs are in no workspace.
    const isInPlace = (found?.workspace?.id ?? '') === workspaceId
    // The pane and its agent are checked apart, since a pane can go on running after its agent has
    // exited.
    if (!isInPlace || !found?.pane.agent || found.pane.exited || found.pane.agent.state === 'EXITED') {
      throw new Error('The browser review target is no longer available.')
    }
    await showUnasked(paneId, () => {
      focusPane(paneId)
      bringBrowserTabInFront(browserId)
    })
  } catch (failure) {
    if (isOnSameMachine()) showErrorToast(t('app.errors.openBrowserReview'), failure)
  }
}

/** Only for the agent that the page was reviewed for, and while it lives. */
export function reopenClosedBrowserReview(paneId: string, browserId: string): void {
  const state = shell.getState()
  const record = closedReviewBrowsers(state, paneId).find(({ id }) => id === browserId)
  // Returns silently when the pane now holds another agent than the recorded one.
  if (!record || !state.snapshot || !hasLiveAgent(state.snapshot, paneId, record.reviewAgentId ?? '')) return
  focusPane(paneId)
  reopenBrowserTab(browserId)
  bringBrowserTabInFront(browserId)
}
