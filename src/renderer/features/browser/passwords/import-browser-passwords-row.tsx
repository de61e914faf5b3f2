import { useState } from 'react'
import { shownErrorMessage } from '../../../../domain/error-message'
import { ModalError } from '../../../kit/dialogs/modal-error'
import { useTranslator } from '../../../kit/localization/use-translator'
import './import-browser-passwords-row.css'

/**
 * Takes over the saved passwords of Google Chrome, which works on a Mac alone. `onImported` follows every attempt that
 * has not failed.
 */
export function ImportBrowserPasswordsRow({ onImported }: { onImported?: () => Promise<void> }) {
  const { t } = useTranslator()
  const [isBusy, setBusy] = useState(false)
  const [status, setStatus] = useState('')
  const [error, setError] = useState('')
  const importPasswords = async () => {
    setBusy(true)
    setStatus('')
    setError('')
    try {
      const count = await quilfen.importBrowserPasswords()
      if (count === 0) setStatus(t('settings.browser.credentials.noneInChromeProfile'))
      else if (count !== null) setStatus(t('settings.browser.credentials.imported', { count }))
      await onImported?.()
    } catch (failure) {
      setError(shownErrorMessage(failure))
    }
    setBusy(false)
  }

  return (
    <div className="browser-passwords-import">
      <span>
        {t('settings.rows.browser.passwords.label')}
        <small>{t('settings.browser.credentials.passwordsDescription')}</small>
      </span>
      <button type="button" className="button" disabled={isBusy} onClick={importPasswords}>
        {t(`settings.browser.credentials.${isBusy ? 'pleaseWait' : 'importFromChrome'}`)}
      </button>
      {status && <p role="status">{status}</p>}
      <ModalError text={error} />
    </div>
  )
}
