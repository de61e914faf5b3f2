import { shallow } from 'zustand/vanilla/shallow'
import type { PromptQueueItem } from '../../../../domain/prompts/prompt-queue'
import {
  type ChangeReviewDraft,
  type ChangeReviewSession,
  EMPTY_DRAFT,
  hasWords,
  isOfSamePane,
  upsertChangeReview,
} from '../../../../domain/reviews/change-review'
import { isPaneRunning } from '../../../../domain/workspaces/snapshot-lookups'
import { t } from '../../../../locales/i18n'
import { askToConfirm } from '../../../model/dialogs/ask-to-confirm'
import { showCoveringView } from '../../../model/selection/front-view'
import { featureStore } from '../../../model/state/feature-store'
import { isSnapshotCurrent, machineId } from '../../../model/state/selectors'
import { shell } from '../../../model/state/shell-store'

export const CHANGE_REVIEW = 'change-review'

/** The change reviews of all machines, with what the user has written in them. */
export const changeReviews = featureStore<{ sessions: readonly ChangeReviewSession[] }>(() => ({
  sessions: [],
}))

/**
 * Drops the reviews of agents whose terminals have ended or gone. One in which the user has written stays open instead,
 * since nothing else leads to it any more.
 */
export function keepChangeReviews(): () => void {
  return shell.subscribe(
    state => (isSnapshotCurrent(state) ? state.snapshot : null),
    snapshot => {
      if (!snapshot) return
      const machine = machineId(shell.getState())
      const { sessions } = changeReviews.getState()
      const isLeft = (review: ChangeReviewSession) =>
        review.machineId === machine && !isPaneRunning(snapshot, review.paneId)
      const kept = sessions
        .filter(review => !isLeft(review) || hasWords(review.draft))
        .map(review => (isLeft(review) && !review.open ? { ...review, open: true } : review))
      if (!shallow(kept, sessions)) changeReviews.setState({ sessions: kept })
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
  showCoveringView(changeReviewKey(sessions.find(other => isOfSamePane(other, session))!.id))
}

export function reopenChangeReview(id: string): void {
  changeSession(id, session => ({ ...session, open: true }))
  showCoveringView(changeReviewKey(id))
}

/** It stays with its agent's terminal, where it can be opened again, as long as that runs. */
export async function closeChangeReview(id: string): Promise<void> {
  const paneId = changeReviewOf(changeReviewKey(id))?.paneId
  if (paneId && !isPaneRunning(shell.getState().snapshot, paneId)) await dropChangeReview(id)
  else changeSession(id, session => ({ ...session, open: false }))
}

/** Asks first when the user has written something there. */
export async function dropChangeReview(id: string): Promise<void> {
  const review = changeReviewOf(changeReviewKey(id))
  if (!review) return
  const question = {
    title: t('app.sidebar.close', { name: review.title }),
    question: t('app.confirm.discardUnsaved'),
    action: t('common.actions.close'),
  }
  if (hasWords(review.draft) && !(await askToConfirm(question))) return
  changeReviews.setState(({ sessions }) => ({ sessions: sessions.filter(session => session.id !== id) }))
}

export function changeDraft(id: string, change: Partial<ChangeReviewDraft>): void {
  changeSession(id, session => ({ ...session, draft: { ...session.draft, ...change } }))
}

/** Gives a review back what its agent can get no more. */
export function returnToReview(prompt: PromptQueueItem): void {
  const { review } = prompt
  if (!review) return
  const { sessions } = changeReviews.getState()
  // Of several windows' reviews for one agent, only one may have outlasted them.
  const target =
    sessions.find(({ id }) => id === review.id) ?? sessions.find(session => isOfSamePane(session, prompt))
  changeSession(target?.id ?? '', ({ draft, ...session }) => ({
    ...session,
    draft: {
      ...draft,
      comments: [...review.draft.comments, ...draft.comments],
      note: [review.draft.note, draft.note].filter(Boolean).join('\n'),
    },
  }))
}

function changeSession(id: string, change: (session: ChangeReviewSession) => ChangeReviewSession): void {
  changeReviews.setState(({ sessions }) => ({
    sessions: sessions.map(session => (session.id === id ? change(session) : session)),
  }))
}
