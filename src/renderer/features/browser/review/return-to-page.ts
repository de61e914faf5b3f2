import { browserReviewText, readBrowserReview } from '../../../../domain/browser/browser-review'
import type { PromptOrigin } from '../../../../domain/prompts/prompt-queue'
import { t } from '../../../../locales/i18n'
import { refreshSnapshot } from '../../../model/state/snapshot'
import { stateReached } from '../../../model/state/state-reached'
import { showErrorToast } from '../../../model/toasts/show-toast'
import { areBrowserTabsSaved, browserTab, changeBrowserTab, reopenBrowserTab } from '../tabs/browser-tabs'

/** Gives a page's review back what its agent can get no more. Its tab may have closed with its workspace. */
export async function returnToPage({ pageReview }: PromptOrigin): Promise<void> {
  if (!pageReview) return
  const { browserId, drafts, finalMessage } = pageReview
  try {
    // Beside an unsaved change of the tab, the service's own would hide that it is wanted again.
    await stateReached(areBrowserTabsSaved)
    await refreshSnapshot()
    reopenBrowserTab(browserId)
    const tab = browserTab(browserId)
    if (!tab) return
    const text =
      tab.reviewStateJson || (await quilfen.getBrowserReview(tab.serviceId, browserId, tab.reviewRevision))
    const review = readBrowserReview(text)
    const returned = {
      ...review,
      drafts: [...drafts, ...review.drafts],
      finalMessage: [finalMessage, review.finalMessage].filter(Boolean).join('\n'),
    }
    changeBrowserTab(browserId, { reviewStateJson: browserReviewText(returned) })
  } catch (failure) {
    showErrorToast(t('app.errors.restoreUnsaved'), failure)
  }
}
