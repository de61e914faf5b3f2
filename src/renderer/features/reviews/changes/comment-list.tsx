/*
 * Lists the comments of a review's draft in their stored order, each with its file, its place and
 * its text. It keeps no state: choosing a comment goes up through onEdit, since the parent may
 * have to change to another file first, while deleting goes straight to the draft in the store and
 * comes back as a new session.
 */
import { Trash2 } from 'lucide-react'
import type { ChangeReviewComment, ChangeReviewSession } from '../../../../domain/reviews/change-review'
import { PathText } from '../../../kit/files/path-text'
import { withControlKey } from '../../../kit/keys/shortcut-label'
import { useTranslator } from '../../../kit/localization/use-translator'
import { IconButton } from '../../../kit/look/icon-button'
import { deleteComment } from './comments'

interface CommentListProps {
  session: ChangeReviewSession
  /**
   * Gets the whole comment, as its path, revision and ranges are needed to open the composer
   * again.
   */
  onEdit: (comment: ChangeReviewComment) => void
}

export function CommentList({ session, onEdit }: CommentListProps) {
  const { t } = useTranslator()
  const { comments } = session.draft

  return (
    <section className="review-comments" aria-label={t('files.changeReview.comments')}>
      <h3>
        {t('files.changeReview.comments')} <small>{comments.length}</small>
      </h3>
      <p className="empty-note">{withControlKey(t('files.changeReview.commentsHint'))}</p>
      {comments.length === 0 && <p className="empty-note">{t('files.changeReview.noComments')}</p>}
      {comments.map(comment => (
        <div key={comment.id} className="review-comment">
          <button
            type="button"
            aria-label={t('files.changeReview.editComment', { path: comment.path })}
            aria-description={`${placeText(comment)}: ${comment.comment}`}
            onClick={() => onEdit(comment)}
          >
            <PathText path={comment.path} />
            <small>{placeText(comment)}</small>
            <span className="review-comment-text">{comment.comment}</span>
          </button>
          <IconButton
            label={t('files.changeReview.deleteComment')}
            onClick={() => deleteComment(session, comment.id)}
          >
            <Trash2 />
          </IconButton>
        </div>
      ))}
    </section>
  )

  function placeText({ ranges: [first, ...others] }: ChangeReviewComment): string {
    return first && others.length === 0
      ? t('files.changeReview.lines', { start: first.startLine, end: first.endLine })
      : t('files.changeReview.selections', { count: others.length + 1 })
  }
}
