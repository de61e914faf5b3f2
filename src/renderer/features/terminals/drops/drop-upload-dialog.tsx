/*
 * Shows the question that `dropUploadQuestion` holds, and nothing while there is none. Submitting
 * answers 'temporary', the pane's own button answers 'pane', and canceling or closing refuses. The
 * answer goes back through the same slot to `uploadDroppedFiles`, which waits for it, so the
 * dialog itself uploads nothing.
 */
import { shownName } from '../../../../domain/files/shown-name'
import { Dialog } from '../../../kit/dialogs/dialog'
import { useInitialFocus } from '../../../kit/dialogs/use-initial-focus'
import { EntryList } from '../../../kit/files/entry-list'
import { useTranslator } from '../../../kit/localization/use-translator'
import { type DropUploadQuestion, dropUploadQuestion } from './upload-dropped-files'
import './drop-upload-dialog.css'

/** Asks where on the server the files go that were dropped on one of its terminals. */
export function TerminalDropUploadDialog() {
  const question = dropUploadQuestion.use()
  return question && <OpenQuestion {...question} />
}

/**
 * Without a `paneFolder` the pane's button is disabled and the text below says that the place is
 * unavailable. The temporary folder can still be chosen.
 */
function OpenQuestion({ uploads, paneFolder }: DropUploadQuestion) {
  const { t } = useTranslator()
  // Focus starts on the submit button, whose answer is possible with or without a pane folder.
  const temporaryButton = useInitialFocus<HTMLButtonElement>()
  // A single file is named in the title, so the list is left out for it. Several are counted there
  // and listed below. `uploadDroppedFiles` does not ask about an empty list.
  const isOne = uploads.length === 1
  const title = isOne
    ? t('shell.terminal.dropUpload.titleOne', { name: shownName(uploads[0]!) })
    : t('shell.terminal.dropUpload.titleMany', { count: uploads.length })

  return (
    <Dialog
      title={title}
      explanation={t('shell.terminal.dropUpload.detail')}
      onSubmit={() => dropUploadQuestion.answer('temporary')}
      onClose={dropUploadQuestion.refuse}
      closesOnOutsidePress
      footer={
        <>
          <button type="button" className="button" onClick={dropUploadQuestion.refuse}>
            {t('common.actions.cancel')}
          </button>
          <button
            type="button"
            className="button"
            disabled={!paneFolder}
            onClick={() => dropUploadQuestion.answer('pane')}
          >
            {t('shell.terminal.dropUpload.uploadToPane')}
          </button>
          <button ref={temporaryButton} type="submit" className="primary-button">
            {t('shell.terminal.dropUpload.uploadToTemporary')}
          </button>
        </>
      }
    >
      {!isOne && <EntryList entries={uploads.map(path => ({ path, isDirectory: false }))} />}
      <dl className="drop-upload-places">
        <dt>{t('shell.terminal.dropUpload.temporary')}</dt>
        <dd>{t('shell.terminal.dropUpload.temporaryDetail')}</dd>
        <dt>{t('shell.terminal.dropUpload.pane')}</dt>
        <dd>
          {paneFolder && <code>{paneFolder}</code>}
          {t(`shell.terminal.dropUpload.${paneFolder ? 'paneDetail' : 'paneUnavailable'}`)}
        </dd>
      </dl>
    </Dialog>
  )
}
