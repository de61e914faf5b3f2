/*
 * Asks for a closing note before the drafts are sent. The note is part of the review's document,
 * so it is typed straight into the store and saved on leaving the field, and closing the dialog
 * does not clear it here. Submitting by button or by shortcut ends in the same send call.
 */
import { useStore } from 'zustand'
import { connectedAgentPane } from '../../../../domain/browser/browser-tab'
import { Dialog } from '../../../kit/dialogs/dialog'
import { ModalError } from '../../../kit/dialogs/modal-error'
import { useTranslator } from '../../../kit/localization/use-translator'
import type { TabPage } from '../pane/tab-page'
import { useBrowserTab } from '../tabs/browser-tabs'
import type { BrowserReview } from './browser-review'

export function SendReviewDialog({ id, review, page }: { id: string; review: BrowserReview; page: TabPage }) {
  const { t } = useTranslator()
  const { drafts, finalMessage } = useStore(review.status, ({ document }) => document)
  // The error text comes from the status of the page, not from that of the review, so this dialog
  // follows two stores.
  const message = useStore(page.status, status => status.message)
  // The tab can be missing, for instance once it is closed. The send button is then disabled, as
  // it is when the tab has no connected agent pane.
  const tab = useBrowserTab(id)
  const close = () => review.closeSendDialog()

  return (
    <Dialog
      title={t('browser.review.sendDialog.title')}
      explanation={t('browser.review.sendDialog.summary', { count: drafts.length })}
      onClose={close}
      onSubmit={() => review.send()}
      submitsByShortcut
      footer={
        <>
          <button type="button" className="button" onClick={close}>
            {t('common.actions.cancel')}
          </button>
          <button
            type="submit"
            className="primary-button"
            disabled={!tab || connectedAgentPane(tab) === null}
          >
            {t('browser.review.sendDialog.send')}
          </button>
        </>
      }
    >
      <ModalError text={message} />
      <label className="field">
        <span>{t('browser.review.sendDialog.finalNote')}</span>
        <textarea
          className="browser-review-note"
          placeholder={t('browser.review.sendDialog.finalNotePlaceholder')}
          value={finalMessage}
          onChange={({ target }) => review.type({ finalMessage: target.value })}
          onBlur={() => review.save()}
        />
      </label>
    </Dialog>
  )
}
