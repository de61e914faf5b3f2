import { browserReviewText, readBrowserReview } from '../../../../domain/browser/browser-review'
import type { PromptQueueItem } from '../../../../domain/prompts/prompt-queue'
import { browserTab, changeBrowserTab, reopenBrowserTab } from '../tabs/browser-tabs'

/** Gives a page's review back what its agent can get no more. Its tab may be closed by then. */
export function returnToPage({ pageReview }: PromptQueueItem): void {
  if (!pageReview) return
  const { browserId, drafts, finalMessage } = pageReview
  reopenBrowserTab(browserId)
  const review = readBrowserReview(browserTab(browserId)?.reviewStateJson ?? '')
  const returned = {
    ...review,
    drafts: [...drafts, ...review.drafts],
    finalMessage: [finalMessage, review.finalMessage].filter(Boolean).join('\n'),
  }
  changeBrowserTab(browserId, { reviewStateJson: browserReviewText(returned) })
}
