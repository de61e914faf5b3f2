import { MessageSquareDiff } from 'lucide-react'
import { lazy } from 'react'
import { findWorkspaceInSnapshot } from '../../../../domain/workspaces/snapshot-lookups'
import type { CoveringKind } from '../../../model/views/view-kinds'
import {
  CHANGE_REVIEW,
  changeReviewKey,
  changeReviewOf,
  changeReviews,
  closeChangeReview,
} from './change-reviews'

const ChangeReviewSurface = lazy(async () => ({
  default: (await import('./change-review-surface')).ChangeReviewSurface,
}))

export const CHANGE_REVIEW_VIEWS: CoveringKind = {
  kind: CHANGE_REVIEW,
  store: changeReviews,
  tabs: ({ snapshot }) =>
    changeReviews
      .getState()
      .sessions.filter(({ open, workspaceId }) => open && findWorkspaceInSnapshot(snapshot, workspaceId))
      .map(({ id }) => changeReviewKey(id)),
  selection(key) {
    const { workspaceId = null, sessionTabId = null, paneId = null } = changeReviewOf(key) ?? {}
    return workspaceId === null ? undefined : { workspaceId, sessionTabId, paneId }
  },
  View({ viewKey }) {
    const session = changeReviews.use(() => changeReviewOf(viewKey))
    return session && <ChangeReviewSurface key={session.requestId} session={session} />
  },
  Icon: MessageSquareDiff,
  title: (_, key) => changeReviewOf(key)?.title ?? '',
  close: key => closeChangeReview(changeReviewOf(key)?.id ?? ''),
}
