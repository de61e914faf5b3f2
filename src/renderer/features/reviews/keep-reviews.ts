/*
 * Starts what keeps reviews going and joins the functions that end it into one. Requests from
 * agents arrive as service events and open a change review or a page once the user rests. The
 * prompt queue gets a callback for the way back, which returns a prompt's comments to the review
 * or page they came from.
 */
import { asOne } from '../../../domain/as-one'
import { subscribeServiceEvent } from '../../model/events/service-events'
import { userRests } from '../../model/selection/typing-pause'
import { stillShown } from '../../model/state/still-shown'
import { returnToPage } from '../browser/review/return-to-page'
import { keepPromptQueue } from '../prompts/prompt-queue'
import { openBrowserReview } from './browser/browser-reviews'
import { keepChangeReviews, returnToReview } from './changes/change-reviews'
import { openChangeReview } from './changes/open-change-review'
import { keepTerminalReviews } from './terminals/terminal-reviews'

/** Shows what agents want to be looked at, and brings them the answers. */
export function keepReviews(): () => void {
  return asOne(
    keepPromptQueue(async prompt => {
      // Called for each prompt handed back. Without a page review the answer is true at once;
      // otherwise returnToPage decides.
      returnToReview(prompt)
      const { pageReview } = prompt
      return !pageReview || returnToPage(pageReview.browserId, pageReview)
    }),
    keepChangeReviews(),
    keepTerminalReviews(),
    followReviewRequests(),
  )
}

function followReviewRequests(): () => void {
  return subscribeServiceEvent(async event => {
    if (event.kind !== 'changeReviewRequested' && event.kind !== 'browserReviewRequested') return
    // Made before the wait, so that a request is dropped if the user has gone to another machine
    // meanwhile.
    const isOnSameMachine = stillShown('machine')
    await userRests(event.paneId)
    if (!isOnSameMachine()) return
    if (event.kind === 'changeReviewRequested') void openChangeReview(event)
    else void openBrowserReview(event)
  })
}
