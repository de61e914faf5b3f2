import type {
  ChangeReviewComment,
  ChangeReviewDraft,
  ChangeReviewSession,
  ReviewComposer,
} from '../../../../domain/reviews/change-review'
import { changeDraft } from './change-reviews'

/** Whether the composer can go without a question. */
export function hasNothingToLose({ comments, composer }: ChangeReviewDraft): boolean {
  const saved = comments.find(({ id }) => id === composer?.commentId)?.comment ?? ''
  return composer === null || composer.text.trim() === saved
}

/** What is being written has to make room, and is saved first. */
export function editComment(session: ChangeReviewSession, comment: ChangeReviewComment): void {
  const { id: commentId, path, revision, ranges, comment: text } = comment
  const { composer } = session.draft
  if (composer?.commentId === commentId) return
  if (composer?.text.trim()) saveComment(session, composer)
  changeDraft(session.id, { composer: { path, revision, ranges, text, commentId } })
}

/** Saves what the composer holds: in the place of the comment that it changes, else behind the others. */
export function saveComment({ id, draft }: ChangeReviewSession, composer: ReviewComposer): void {
  const { path, revision, ranges, commentId } = composer
  const saved = {
    id: commentId ?? crypto.randomUUID(),
    path,
    revision,
    ranges,
    comment: composer.text.trim(),
  }
  const isKnown = draft.comments.some(({ id }) => id === saved.id)
  const comments = isKnown
    ? draft.comments.map(comment => (comment.id === saved.id ? saved : comment))
    : [...draft.comments, saved]
  changeDraft(id, { comments, composer: null })
}

export function deleteComment({ id, draft }: ChangeReviewSession, commentId: string): void {
  changeDraft(id, { comments: draft.comments.filter(comment => comment.id !== commentId) })
}
