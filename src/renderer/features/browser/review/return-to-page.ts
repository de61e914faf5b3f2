import {
  type BrowserReviewDocument,
  browserReviewText,
  readBrowserReview,
  withReturned,
} from '../../../../domain/browser/browser-review'
import { isConnectionLostError } from '../../../../domain/service/service-failures'
import { t } from '../../../../locales/i18n'
import { refreshSnapshot } from '../../../model/state/snapshot'
import { stateReached } from '../../../model/state/state-reached'
import { stillShown } from '../../../model/state/still-shown'
import { showErrorToast } from '../../../model/toasts/show-toast'
import { areBrowserTabsSaved, browserTab, changeBrowserTab, reopenBrowserTab } from '../tabs/browser-tabs'

/**
 * Gives a page's review back what its agent can get no more, or its machine has not got. Its tab may have closed with
 * its workspace. False when that has failed, and when the machine is lost or left meanwhile.
 */
export async function returnToPage(
  browserId: string,
  returned: Partial<BrowserReviewDocument>,
): Promise<boolean> {
  const isStillShown = stillShown('machine')
  try {
    // Beside an unsaved change of the tab, the service's own would hide that it is wanted again.
    await stateReached(areBrowserTabsSaved)
    if (!isStillShown()) return false
    await refreshSnapshot()
    reopenBrowserTab(browserId)
    const tab = browserTab(browserId)
    if (!tab) return false
    const text =
      tab.reviewStateJson || (await quilfen.getBrowserReview(tab.serviceId, browserId, tab.reviewRevision))
    const review = withReturned(readBrowserReview(text), returned)
    changeBrowserTab(browserId, { reviewStateJson: browserReviewText(review) }, tab.serviceId)
    return true
  } catch (failure) {
    if (isStillShown() && !isConnectionLostError(failure))
      showErrorToast(t('app.errors.restoreUnsaved'), failure)
    return false
  }
}
