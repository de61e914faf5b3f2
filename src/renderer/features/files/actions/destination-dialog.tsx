/*
 * Lets the user type a folder, checks it with `statPath`, and passes the path found there to
 * `planTransfer`. The request comes from the explorer store, and clearing it there closes the
 * dialog. A refused path keeps the dialog open with the reason below the field.
 */
import { useState } from 'react'
import { Dialog } from '../../../kit/dialogs/dialog'
import { useTranslator } from '../../../kit/localization/use-translator'
import { type DestinationRequest, explorer } from '../explorer/explorer-store'
import { planTransfer } from './transfer-entries'

/** Asks for the folder that entries are to be moved or copied to. */
export function DestinationDialog({ request }: { request: DestinationRequest }) {
  const { t } = useTranslator()
  const [text, setText] = useState(request.proposal)
  const [refusal, setRefusal] = useState<{ text: string; reason: 'notFolder' | 'missing' } | null>(null)
  // The refusal belongs to the text it was given for. Typing on hides the message without
  // resetting the state, and returning to the refused text shows it again.
  const reason = refusal?.text === text ? refusal.reason : undefined
  const isBlank = text.trim() === ''
  const close = () => explorer.setState({ destinationRequest: null })

  const submit = async () => {
    // A failed call counts as a missing path, whatever its cause.
    const entry = await quilfen.statPath(text.trim()).catch(() => undefined)
    // Compared by identity: if the dialog was canceled or another request took its place during
    // the check, the late answer must not start a transfer.
    if (explorer.getState().destinationRequest !== request) return
    if (!entry?.isDirectory) return setRefusal({ text, reason: entry ? 'notFolder' : 'missing' })
    close()
    await planTransfer(request.kind, request.paths, entry.path)
  }

  // The blank check in `onSubmit` stands apart from the disabled button. On focus, the text is
  // selected while it is still the proposal, so that typing replaces it.
  return (
    <Dialog
      title={t(`files.explorer.pathEditor.${request.kind}Title`)}
      onSubmit={() => isBlank || submit()}
      onClose={close}
      footer={
        <>
          <button type="button" className="button" onClick={close}>
            {t('common.actions.cancel')}
          </button>
          <button type="submit" className="primary-button" disabled={isBlank}>
            {t(request.kind === 'move' ? 'files.explorer.pathEditor.move' : 'common.actions.copy')}
          </button>
        </>
      }
    >
      <label className="field">
        <span>{t('files.explorer.pathEditor.destination')}</span>
        <input
          type="text"
          spellCheck={false}
          aria-invalid={reason !== undefined}
          value={text}
          onChange={event => setText(event.target.value)}
          onFocus={event => text === request.proposal && event.target.select()}
        />
        {reason && <small role="alert">{t(`files.explorer.pathEditor.${reason}`)}</small>}
      </label>
    </Dialog>
  )
}
