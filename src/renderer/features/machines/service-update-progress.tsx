/*
 * Shows a dialog with a spinner while the shared state holds an update in progress. Title and
 * detail come from the copy functions, which tell a first install from an update. The dialog's own
 * closing and the button in its footer both call the same close, and nothing here touches the
 * update itself.
 */
import { LoaderCircle } from 'lucide-react'
import { Dialog } from '../../kit/dialogs/dialog'
import { useTranslator } from '../../kit/localization/use-translator'
import { serviceUpdateInProgress } from './connection-dialogs'
import { serviceUpdateProgressCopy, versionLine } from './service-update-copy'
import './service-update.css'

/** Shown while a machine's service is being updated, which goes on when the user turns to something else. */
export function ServiceUpdateProgress() {
  const { t } = useTranslator()
  const update = serviceUpdateInProgress.use()
  // The copy functions read fields of the update, so they may run only after this check, and the
  // hooks only before it.
  if (!update) return null
  const { title, detail } = serviceUpdateProgressCopy(update)

  return (
    <Dialog
      role="alertdialog"
      icon={<LoaderCircle className="spinner" />}
      title={title}
      explanation={detail}
      onClose={serviceUpdateInProgress.close}
      footer={
        <button type="button" className="button" onClick={serviceUpdateInProgress.close}>
          {t('common.actions.close')}
        </button>
      }
    >
      <div
        className="progress-bar"
        role="progressbar"
        aria-label={t('app.serviceUpdate.progress')}
        aria-valuetext={t('app.serviceUpdate.progressValue')}
      />
      <small className="service-update-version">
        {versionLine(update, 'app.serviceUpdate.installingVersion')}
      </small>
    </Dialog>
  )
}
