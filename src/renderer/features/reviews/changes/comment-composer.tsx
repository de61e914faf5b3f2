/*
 * Shows the form for writing or changing one comment. The text is controlled from the review's
 * draft: each keystroke writes the composer back to the store, and the new value returns as a
 * prop, so the text survives when this component goes. The form ends either by saving, which turns
 * the composer into a comment, or by closing, which drops it.
 */
import { X } from 'lucide-react'
import type { CSSProperties, KeyboardEvent } from 'react'
import { withUnseenShown } from '../../../../domain/prompts/quoted'
import type { ChangeReviewSession, ReviewComposer } from '../../../../domain/reviews/change-review'
import { closeOnEscape } from '../../../kit/dialogs/close-on-escape'
import { useTranslator } from '../../../kit/localization/use-translator'
import { IconButton } from '../../../kit/look/icon-button'
import { changeDraft } from './change-reviews'
import { saveComment } from './comments'

interface CommentComposerProps {
  session: ChangeReviewSession
  composer: ReviewComposer
  /**
   * Where the form stands, worked out by the parent from the selected text; empty when there is no
   * such place.
   */
  style: CSSProperties
  /**
   * Called only after a save, not on cancel or close.
   */
  onSaved: () => void
}

/** Where a comment is written. Its text is kept with the review. */
export function CommentComposer({ session, composer, style, onSaved }: CommentComposerProps) {
  const { t } = useTranslator()
  const { path, ranges, text, commentId } = composer
  const isBlank = text.trim() === ''
  // Drops the typed text without asking. A comment that was being changed keeps its last saved
  // words.
  const close = () => changeDraft(session.id, { composer: null })
  const submit = () => {
    // Needed besides the disabled button, because the key shortcut below calls submit directly.
    if (isBlank) return
    saveComment(session, composer)
    onSaved()
  }
  const followKeys = (press: KeyboardEvent) => {
    closeOnEscape(press, close)
    // Enter alone has to stay free for a new line in the textarea.
    if (press.key === 'Enter' && (press.metaKey || press.ctrlKey)) submit()
  }

  return (
    <form className="comment-composer" style={style} action={submit} onKeyDown={followKeys}>
      <header>
        <strong title={path}>
          {t('files.changeReview.composerTitle', { path: withUnseenShown(path), count: ranges.length })}
        </strong>
        <IconButton label={t('common.actions.close')} onClick={close}>
          <X />
        </IconButton>
      </header>
      <textarea
        // biome-ignore lint/a11y/noAutofocus: the user has just asked to write here
        autoFocus
        aria-label={t('files.changeReview.commentPlaceholder')}
        placeholder={t('files.changeReview.commentPlaceholder')}
        value={text}
        onFocus={({ currentTarget }) => currentTarget.setSelectionRange(text.length, text.length)}
        onChange={({ target }) => changeDraft(session.id, { composer: { ...composer, text: target.value } })}
      />
      <footer>
        <button type="button" className="button" onClick={close}>
          {t('common.actions.cancel')}
        </button>
        <button type="submit" className="primary-button" disabled={isBlank}>
          {t(commentId === null ? 'files.changeReview.addReview' : 'files.changeReview.saveReview')}
        </button>
      </footer>
    </form>
  )
}
