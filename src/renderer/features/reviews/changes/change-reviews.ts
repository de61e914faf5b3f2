import {
  type ChangeReviewDraft,
  type ChangeReviewSession,
  EMPTY_DRAFT,
  upsertChangeReview,
} from '../../../../domain/reviews/change-review'
import { isPaneRunning } from '../../../../domain/workspaces/snapshot-lookups'
import { showCoveringView } from '../../../model/selection/front-view'
import { featureStore } from '../../../model/state/feature-store'
import { isSnapshotCurrent, machineId } from '../../../model/state/selectors'
import { shell } from '../../../model/state/shell-store'

export const CHANGE_REVIEW = 'change-review'

/** The change reviews of all machines, with what the user has written in them. */
export const changeReviews = featureStore<{ sessions: readonly ChangeReviewSession[] }>(() => ({
  sessions: [],
}))

/** Drops the reviews of agents whose terminals have ended or gone. */
export function keepChangeReviews(): () => void {
  return shell.subscribe(
    state => (isSnapshotCurrent(state) ? state.snapshot : null),
    snapshot => {
      if (!snapshot) return
      const machine = machineId(shell.getState())
      const { sessions } = changeReviews.getState()
      const kept = sessions.filter(
        review => review.machineId !== machine || isPaneRunning(snapshot, review.paneId),
      )
      if (kept.length < sessions.length) changeReviews.setState({ sessions: kept })
    },
  )
}

export function changeReviewKey(id: string): string {
  return `${CHANGE_REVIEW}:${id}`
}

export function changeReviewOf(key: string): ChangeReviewSession | undefined {
  return changeReviews.getState().sessions.find(({ id }) => changeReviewKey(id) === key)
}

/** Shows a new review in front, beside the agent that has asked for it. */
export function receiveChangeReview(session: Omit<ChangeReviewSession, 'id' | 'draft'>): void {
  const received = { ...session, id: crypto.randomUUID(), draft: EMPTY_DRAFT }
  const sessions = upsertChangeReview(changeReviews.getState().sessions, received)
  changeReviews.setState({ sessions })
  showCoveringView(changeReviewKey(sessions.find(({ paneId }) => paneId === session.paneId)!.id))
}

export function reopenChangeReview(id: string): void {
  changeSession(id, session => ({ ...session, open: true }))
  showCoveringView(changeReviewKey(id))
}

/** It stays with its agent's terminal, where it can be opened again. */
export function closeChangeReview(id: string): void {
  changeSession(id, session => ({ ...session, open: false }))
}

export function dropChangeReview(id: string): void {
  changeReviews.setState(({ sessions }) => ({ sessions: sessions.filter(session => session.id !== id) }))
}

export function changeDraft(id: string, change: Partial<ChangeReviewDraft>): void {
  changeSession(id, session => ({ ...session, draft: { ...session.draft, ...change } }))
}

function changeSession(id: string, change: (session: ChangeReviewSession) => ChangeReviewSession): void {
  changeReviews.setState(({ sessions }) => ({
    sessions: sessions.map(session => (session.id === id ? change(session) : session)),
  }))
}
