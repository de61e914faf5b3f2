import { subscribeServiceEvent } from '../../model/events/service-events'
import { keepPromptQueue } from '../prompts/prompt-queue'
import { openBrowserReview } from './browser/browser-reviews'
import { keepChangeReviews } from './changes/change-reviews'
import { openChangeReview } from './changes/open-change-review'
import { keepTerminalReviews } from './terminals/terminal-reviews'

/** Shows what agents want to be looked at, and brings them the answers. */
export function keepReviews(): () => void {
  const stops = [
    keepPromptQueue(),
    keepChangeReviews(),
    keepTerminalReviews(),
    subscribeServiceEvent(event => {
      if (event.kind === 'changeReviewRequested') void openChangeReview(event)
      if (event.kind === 'browserReviewRequested') void openBrowserReview(event)
    }),
  ]
  return () => {
    for (const stop of stops) stop()
  }
}
