/*
 * Registers change reviews as a kind of covering view, with tabs, titles and closing all worked
 * out from the review store. A view is known by its key alone, and each callback looks the session
 * up again by that key, so it has to cope with a review that is gone.
 */
import { MessageSquareDiff } from 'lucide-react'
import { lazy } from 'react'
import { findPaneInSnapshot } from '../../../../domain/workspaces/snapshot-lookups'
import { machineId } from '../../../model/state/selectors'
import { shell } from '../../../model/state/shell-store'
import type { CoveringKind } from '../../../model/views/view-kinds'
import {
  CHANGE_REVIEW,
  changeReviewKey,
  changeReviewOf,
  changeReviews,
  closeChangeReview,
} from './change-reviews'

/**
 * lazy expects a default export, so the named one is wrapped; the surface loads when first
 * rendered.
 */
const ChangeReviewSurface = lazy(async () => ({
  default: (await import('./change-review-surface')).ChangeReviewSurface,
}))

export const CHANGE_REVIEW_VIEWS: CoveringKind = {
  kind: CHANGE_REVIEW,
  store: changeReviews,
  tabs: state =>
    changeReviews
      .getState()
      .sessions.filter(review => state.snapshot && review.open && review.machineId === machineId(state))
      .map(({ id }) => changeReviewKey(id)),
  selection(key) {
    const review = changeReviewOf(key)
    if (!review || !findPaneInSnapshot(shell.getState().snapshot, review.paneId)) return undefined
    const { workspaceId, sessionTabId, paneId } = review
    return { workspaceId, sessionTabId, paneId }
  },
  View({ viewKey }) {
    // A different requestId mounts the surface anew, so its file and change positions start over
    // instead of pointing into another request's files.
    const session = changeReviews.use(() => changeReviewOf(viewKey))
    return session && <ChangeReviewSurface key={session.requestId} session={session} />
  },
  Icon: MessageSquareDiff,
  title: (_, key) => changeReviewOf(key)?.title ?? '',
  close: key => closeChangeReview(changeReviewOf(key)?.id ?? ''),
}
