/*
 * Renders the form for one comment and lets it be dragged by its heading. Text, position and
 * selection all live in the review's status store: the form reads them from there and sends each
 * keystroke and each move back through the review's methods, so it holds no state of its own. The
 * same form shows a captured picture, a hint for several targets or the text of a single target.
 * Typing goes to the store at once, while leaving the text field asks the review to save.
 */
import { X } from 'lucide-react'
import type { KeyboardEvent, PointerEvent } from 'react'
import { useStore } from 'zustand'
import type { BrowserReviewDocument } from '../../../../domain/browser/browser-review'
import { t } from '../../../../locales/i18n'
import { closeOnEscape } from '../../../kit/dialogs/close-on-escape'
import { withControlKey } from '../../../kit/keys/shortcut-label'
import { useTranslator } from '../../../kit/localization/use-translator'
import { classNames } from '../../../kit/look/class-names'
import { IconButton } from '../../../kit/look/icon-button'
import { toStylePixels } from '../../../kit/look/style-pixels'
import type { BrowserReview } from './browser-review'

const MARGIN = 8

/** Where a comment on what is selected is written. Its heading moves it out of the way. */
export function ReviewComposer({ review }: { review: BrowserReview }) {
  const { t } = useTranslator()
  const { document, composerPlace, isSelectionLow } = useStore(review.status)
  const { comment, capture, selectedTargets, target } = document
  const isBlank = comment.trim() === ''
  // Sits on the form, so it hears keys from the text field and the buttons alike. Escape is dealt
  // with first and cancels the comment.
  const followKeys = (press: KeyboardEvent) => {
    closeOnEscape(press, () => review.cancelComment())
    // Enter alone passes through and stays a line break in the text field; just Ctrl or Cmd with
    // Enter saves. Stopping the event there keeps handlers further out from acting on the same
    // shortcut.
    if (press.key !== 'Enter' || !(press.metaKey || press.ctrlKey)) return
    press.preventDefault()
    press.stopPropagation()
    review.saveComment()
  }

  return (
    <form
      className={classNames('floating browser-review-composer', { 'is-at-top': isSelectionLow })}
      style={composerPlace ? { left: composerPlace.x, top: composerPlace.y, bottom: 'auto' } : undefined}
      action={() => review.saveComment()}
      onKeyDown={followKeys}
    >
      <header className="browser-review-composer-handle" onPointerDown={press => moveComposer(press, review)}>
        <strong>{selectionName(document)}</strong>
        <IconButton label={t('browser.review.cancel')} onClick={() => review.cancelComment()}>
          <X />
        </IconButton>
      </header>
      {capture ? (
        <img src={capture.dataURL} alt={t('browser.review.capturePreview')} draggable={false} />
      ) : (
        <p>
          {selectedTargets.length > 1
            ? withControlKey(t('browser.review.multiSelectHint'))
            : target?.text || target?.selector}
        </p>
      )}
      <textarea
        // biome-ignore lint/a11y/noAutofocus: the user has just selected what to comment
        autoFocus
        aria-label={t('browser.review.commentPlaceholder')}
        placeholder={t('browser.review.commentPlaceholder')}
        value={comment}
        onChange={({ target }) => review.type({ comment: target.value })}
        onBlur={() => review.save()}
      />
      <footer>
        <button type="submit" className="primary-button" disabled={isBlank}>
          {t('browser.review.save')}
        </button>
      </footer>
    </form>
  )
}

/** Keeps the composer inside the viewport. */
function moveComposer(press: PointerEvent<HTMLElement>, review: BrowserReview): void {
  // A press on the cancel button inside the heading must not start a drag, since capturing the
  // pointer for the heading would take the click away from the button.
  if (press.button !== 0 || (press.target as Element).closest('button')) return
  const handle = press.currentTarget
  const composer = handle.parentElement!
  // Measured once at the press and kept for the whole drag, so each move is reckoned from the
  // start and rounding does not add up.
  const grip = composer.getBoundingClientRect()
  const move = ({ clientX, clientY }: globalThis.PointerEvent) => {
    // The parent is measured anew on each move, because left and top count from it and it may
    // shift or change size during the drag. Example: pressed at 300 with the composer at 200 and
    // the parent at 50, a move to 340 gives 340 - 300 + 200 - 50 = 190.
    const box = composer.offsetParent!.getBoundingClientRect()
    // The upper limit is itself raised to the margin. A composer 320 wide in a parent of 300 has
    // an end of -20, and it then rests at 8 instead of being pushed out to the left.
    const within = (place: number, end: number) =>
      toStylePixels(Math.min(Math.max(MARGIN, end - MARGIN), Math.max(MARGIN, place)))
    review.placeComposer({
      x: within(clientX - press.clientX + grip.x - box.x, box.width - grip.width),
      y: within(clientY - press.clientY + grip.y - box.y, box.height - grip.height),
    })
  }
  // Capture keeps the moves coming when the pointer leaves the heading. It is lost on release and
  // on cancel alike, so that one event is enough to end the drag and remove the listener.
  handle.setPointerCapture(press.pointerId)
  handle.addEventListener('pointermove', move)
  handle.addEventListener('lostpointercapture', () => handle.removeEventListener('pointermove', move), {
    once: true,
  })
}

function selectionName({ capture, selectedTargets, target }: BrowserReviewDocument): string {
  // A capture wins over any targets, and the last line can then rely on a target being there.
  if (capture || !target) return t('browser.review.areaCapture')
  if (selectedTargets.length > 1) {
    return t('browser.review.componentsSelected', { count: selectedTargets.length })
  }
  return target.role ? `${target.tag} · ${target.role}` : target.tag
}
