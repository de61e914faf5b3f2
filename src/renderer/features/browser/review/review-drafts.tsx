/*
 * Lists the drafts of the review in their stored order, numbered from 1, with the one being edited
 * marked. Picking a row hands the whole draft back to the review for editing, and deleting needs
 * just its id. The list keeps nothing itself: each action goes to the review, and the changed
 * document brings the new list. The button at the bottom opens the send dialog and does not send
 * yet.
 */
import { Trash2 } from 'lucide-react'
import { useStore } from 'zustand'
import type { BrowserReviewDraft } from '../../../../domain/browser/browser-review'
import { t } from '../../../../locales/i18n'
import { useTranslator } from '../../../kit/localization/use-translator'
import { IconButton } from '../../../kit/look/icon-button'
import type { BrowserReview } from './browser-review'

/** The comments that wait to be sent. */
export function ReviewDrafts({ review }: { review: BrowserReview }) {
  const { t } = useTranslator()
  // Selecting just the document spares this list a render when another part of the status changes
  // and the document object stays the same.
  const { drafts, editingDraftId } = useStore(review.status, ({ document }) => document)

  return (
    <section className="floating browser-review-drafts" aria-label={t('browser.review.drafts')}>
      <header>
        <strong>{t('browser.review.drafts')}</strong>
        <small>{t('browser.review.draftsHint')}</small>
      </header>
      <ol>
        {drafts.map((draft, index) => (
          <li key={draft.id} className={draft.id === editingDraftId ? 'is-active' : undefined}>
            <button type="button" onClick={() => review.editDraft(draft)}>
              <small>{index + 1}</small>
              {draft.capture && <img src={draft.capture.dataURL} alt={t('browser.review.capturedArea')} />}
              <span>
                <strong>{titleOf(draft)}</strong>
                <span>{draft.comment}</span>
              </span>
            </button>
            <IconButton label={t('browser.review.delete')} onClick={() => review.deleteDraft(draft.id)}>
              <Trash2 />
            </IconButton>
          </li>
        ))}
      </ol>
      <button type="button" className="primary-button" onClick={() => review.openSendDialog()}>
        {t('browser.review.send')} {drafts.length}
      </button>
    </section>
  )
}

/**
 * A draft with a picture, or with no targets, is named as an area. With several targets the count
 * includes the first, so three targets give a count of 3; a single one shows its text, or its tag
 * when the text is empty.
 */
function titleOf({ capture, targets }: BrowserReviewDraft): string {
  const [first, ...others] = targets
  if (capture || !first) return t('browser.review.areaCapture')
  return others.length > 0
    ? t('browser.review.components', { count: targets.length })
    : first.text || first.tag
}
