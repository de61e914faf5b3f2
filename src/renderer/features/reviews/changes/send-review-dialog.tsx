/*
 * Confirms that the comments of a change review should go to the agent, and lets the user edit the
 * note that goes along. Comments and note are read from the session handed in, while typing writes
 * the note with changeDraft, so the field follows the session the parent passes next. Submitting
 * runs sendChangeReview, which reads the files again and throws if one has changed. That message
 * then shows in the dialog, and the user can try again.
 */
import { useEffect, useRef, useState } from 'react'
import { shownErrorMessage } from '../../../../domain/error-message'
import { type ChangeReviewSession, commentedPaths } from '../../../../domain/reviews/change-review'
import { Dialog } from '../../../kit/dialogs/dialog'
import { ModalError } from '../../../kit/dialogs/modal-error'
import { useTranslator } from '../../../kit/localization/use-translator'
import { changeDraft } from './change-reviews'
import { sendChangeReview } from './send-change-review'

interface SendReviewDialogProps {
  session: ChangeReviewSession
  onClose: () => void
}

export function SendReviewDialog({ session, onClose }: SendReviewDialogProps) {
  const { t } = useTranslator()
  const [isChecking, setIsChecking] = useState(false)
  const [error, setError] = useState('')
  const { comments, note } = session.draft
  // A ref, because the check asks for it only after its files are read. A value captured when send
  // started would still say open after a cancel.
  const isOpen = useRef(true)
  useEffect(
    () => () => {
      isOpen.current = false
    },
    [],
  )

  const send = async () => {
    // The disabled button does not stop a submit by shortcut, so a second one during the check
    // ends here.
    if (isChecking) return
    setIsChecking(true)
    setError('')
    try {
      await sendChangeReview(session, () => isOpen.current)
    } catch (failure) {
      setError(shownErrorMessage(failure))
    }
    setIsChecking(false)
  }

  return (
    <Dialog
      title={t('files.changeReview.sendTitle')}
      explanation={t('files.changeReview.sendSummary', {
        comments: comments.length,
        files: commentedPaths(comments).length,
      })}
      onClose={onClose}
      onSubmit={send}
      submitsByShortcut
      footer={
        <>
          <button type="button" className="button" onClick={onClose}>
            {t('common.actions.cancel')}
          </button>
          <button type="submit" className="primary-button" disabled={isChecking}>
            {t(isChecking ? 'files.changeReview.checking' : 'files.changeReview.send')}
          </button>
        </>
      }
    >
      <ModalError text={error} />
      <textarea
        className="review-note"
        aria-label={t('files.changeReview.notePlaceholder')}
        placeholder={t('files.changeReview.notePlaceholder')}
        value={note}
        onChange={({ target }) => changeDraft(session.id, { note: target.value })}
      />
    </Dialog>
  )
}
