/*
 * Shows the request for file access with three ways out: open the system settings, put it off, or
 * not be asked again. The handlers come from file-access and share the fileAccessUnasked flag of
 * the firstRun store.
 */
import { FolderOpen } from 'lucide-react'
import { Dialog } from '../../kit/dialogs/dialog'
import { useTranslator } from '../../kit/localization/use-translator'
import { ProductMark } from '../../kit/look/product-mark'
import { askForFileAccessLater, neverAskForFileAccess, openFileAccessSettings } from './file-access'
import './first-run-prompts.css'

/** Asks the user to let the service read all files, and shows which switch does that. */
export function FileAccessPrompt() {
  const { t } = useTranslator()
  // Built from the labels of the settings page itself, so the note names the row as the user will
  // find it.
  const path = t('app.settingsPath.row', {
    settings: t('settings.title'),
    tab: t('settings.tabs.application'),
    row: t('settings.rows.application.file-access.label'),
  })

  // Submitting does not clear the flag, so this handler leaves the request open while the user
  // looks for the switch; the event for the closed guide clears it.
  return (
    <Dialog
      role="alertdialog"
      icon={<FolderOpen />}
      title={t('app.fileAccess.title')}
      explanation={t('app.fileAccess.detail')}
      onSubmit={openFileAccessSettings}
      footer={
        <>
          <button type="button" className="button" onClick={askForFileAccessLater}>
            {t('common.actions.later')}
          </button>
          <button type="button" className="button" onClick={neverAskForFileAccess}>
            {t('app.fileAccess.dontAskAgain')}
          </button>
          <button type="submit" className="primary-button">
            {t('app.fileAccess.openSettings')}
          </button>
        </>
      }
    >
      <dl className="first-run-facts">
        <dt>{t('app.fileAccess.fullDiskAccess')}</dt>
        <dd>{t('app.fileAccess.guideHint')}</dd>
        <dd className="file-access-switch">
          <ProductMark size={16} />
          Quillfen Service
          <strong>{t('common.states.on')}</strong>
        </dd>
      </dl>
      <small className="first-run-note">{t('app.fileAccess.later', { path })}</small>
    </Dialog>
  )
}
