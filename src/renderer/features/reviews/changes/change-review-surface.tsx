/*
 * Lays out one review session: its files, the code of the active file, the saved comments and a
 * footer for stepping and sending. Only the place in the review and whether the send dialog is
 * open are local state; comments, composer and reviewed marks live in the session's draft and
 * change through the store, which hands a new session back down. Every move sets a new place
 * object, and the code view follows that object's identity.
 */
import { Check, ChevronDown, ChevronUp, X } from 'lucide-react'
import { useState } from 'react'
import {
  type ChangeReviewComment,
  type ChangeReviewSession,
  isAboutFile,
} from '../../../../domain/reviews/change-review'
import { stepToChange } from '../../../../domain/reviews/change-steps'
import { PathText } from '../../../kit/files/path-text'
import { useTranslator } from '../../../kit/localization/use-translator'
import { IconButton } from '../../../kit/look/icon-button'
import { ViewNotice } from '../../../kit/look/view-notice'
import { changeDraft, closeChangeReview } from './change-reviews'
import { CommentList } from './comment-list'
import { editComment, hasNothingToLose } from './comments'
import { ReviewCode } from './review-code'
import { ReviewedFiles } from './reviewed-files'
import { SendReviewDialog } from './send-review-dialog'
import './change-review.css'

/** What an agent has changed, for the user to comment on. */
export function ChangeReviewSurface({ session }: { session: ChangeReviewSession }) {
  const { t } = useTranslator()
  const { id, title, summary, files, skippedFiles, draft } = session
  // A review with an open composer starts at the file it is about, so that the text comes back
  // beside its code. When no file matches, findIndex gives -1, which becomes file 0.
  const [active, setActive] = useState(() => {
    const { composer } = draft
    const file = composer ? files.findIndex(file => isAboutFile(composer, file)) : 0
    return { file: Math.max(0, file), change: 0 }
  })
  const [isSending, setIsSending] = useState(false)
  const file = files[active.file]
  // With no files even index 0 finds nothing. This return has to stay behind the hooks above,
  // which must run in the same order on every render.
  if (!file) return <ViewNotice>{t('files.changeReview.noFiles')}</ViewNotice>

  const { logicalPath } = file.file
  const isReviewed = draft.reviewedPaths.includes(logicalPath)
  // Undefined for a file without changes; the footer then shows 0 / 0 and no summary.
  const change = file.changes[active.change]
  const totals = {
    files: files.length,
    changes: files.reduce((sum, { changes }) => sum + changes.length, 0),
  }

  // Leaving a file closes a composer that holds nothing unsaved. One with unsaved text stays open
  // over the next file, and choosing another change in the same file leaves it alone.
  const show = (place: typeof active) => {
    if (place.file !== active.file && hasNothingToLose(draft)) changeDraft(id, { composer: null })
    setActive(place)
  }
  // stepToChange gets the number of changes in each file, such as [2, 0, 3], so that a step can
  // lead on into another file.
  const step = (direction: 1 | -1) =>
    show(
      stepToChange(
        files.map(({ changes }) => changes.length),
        active,
        direction,
      ),
    )
  // Moves with setActive instead of show, since editComment deals with the open composer itself,
  // saving its text before the chosen comment takes its place. Without a matching file the view
  // stays where it is, but the comment still opens for editing.
  const edit = (comment: ChangeReviewComment) => {
    const index = files.findIndex(file => isAboutFile(comment, file))
    // The agent may have shown other files since.
    if (index !== -1 && index !== active.file) setActive({ file: index, change: 0 })
    editComment(session, comment)
  }
  // Switches the mark on or off. It goes by logicalPath, as does the check in the file list, so
  // both must keep using the same path.
  const markReviewed = () =>
    changeDraft(id, {
      reviewedPaths: isReviewed
        ? draft.reviewedPaths.filter(path => path !== logicalPath)
        : [...draft.reviewedPaths, logicalPath],
    })

  return (
    <section className="change-review" aria-label={title}>
      <header className="change-review-heading">
        <div>
          <h2 title={title}>{title}</h2>
          <p>{summary || t('files.changeReview.defaultSummary')}</p>
        </div>
        <small>
          {skippedFiles.length > 0
            ? t('files.changeReview.totalsSkipped', { ...totals, skipped: skippedFiles.length })
            : t('files.changeReview.totals', totals)}
        </small>
        <IconButton label={t('files.changeReview.close')} onClick={() => closeChangeReview(id)}>
          <X />
        </IconButton>
      </header>
      <ReviewedFiles
        session={session}
        activeFile={active.file}
        onChoose={index => show({ file: index, change: 0 })}
      />
      <div className="reviewed-file">
        <header className="view-bar">
          <PathText path={file.relativePath} />
          <button type="button" className="bar-button" aria-pressed={isReviewed} onClick={markReviewed}>
            <Check />
            {t(isReviewed ? 'files.changeReview.reviewed' : 'files.changeReview.markReviewed')}
          </button>
        </header>
        <ReviewCode key={logicalPath} session={session} file={file} active={active} />
      </div>
      <CommentList session={session} onEdit={edit} />
      <footer>
        <IconButton label={t('files.diff.previousChange')} onClick={() => step(-1)}>
          <ChevronUp />
        </IconButton>
        <span className="change-position" title={change?.summary}>
          {change ? active.change + 1 : 0} / {file.changes.length}
          {change?.summary && ` · ${change.summary}`}
        </span>
        <IconButton label={t('files.diff.nextChange')} onClick={() => step(1)}>
          <ChevronDown />
        </IconButton>
        <button
          type="button"
          className="primary-button"
          disabled={draft.comments.length === 0}
          onClick={() => setIsSending(true)}
        >
          {t('files.changeReview.sendCount', { count: draft.comments.length })}
        </button>
      </footer>
      {isSending && <SendReviewDialog session={session} onClose={() => setIsSending(false)} />}
    </section>
  )
}
