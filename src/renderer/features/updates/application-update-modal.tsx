/*
 * Shows a running or failed application update as an alert dialog, in one of two forms picked by
 * the phase of the state passed in. A failure gets its message and a button to close it, and the
 * other phases get a spinner and a progress bar with no way out. The component keeps no state of
 * its own, so it follows whatever update its parent hands down.
 */
import { LoaderCircle } from 'lucide-react'
import type { ApplicationUpdateState } from '../../../domain/updates/application-update'
import { Dialog } from '../../kit/dialogs/dialog'
import { useInitialFocus } from '../../kit/dialogs/use-initial-focus'
import { useTranslator } from '../../kit/localization/use-translator'
import { ProductMark } from '../../kit/look/product-mark'
import { formatUpdateProgress } from './update-progress-text'
import './application-update-modal.css'

/** Covers every window while an update runs. Only a failure can be closed, which closes it everywhere. */
export function ApplicationUpdateModal({ update }: { update: ApplicationUpdateState }) {
  const { t } = useTranslator()
  const { phase } = update
  const version = update.version ?? t('common.states.unknown')
  // Changes nothing here: the dialog stays until the parent stops passing the update. A rejected
  // call is ignored, so the failure simply remains on screen.
  const dismiss = () => {
    quilfen.dismissApplicationUpdate().catch(() => {})
  }

  if (phase === 'failed') {
    return (
      <Dialog
        role="alertdialog"
        icon={<ProductMark size={32} />}
        title={t('app.appUpdate.failedTitle')}
        explanation={update.message}
        onSubmit={dismiss}
        onClose={dismiss}
        footer={<CloseButton />}
      >
        <small className="application-update-figures">{t('app.appUpdate.version', { version })}</small>
      </Dialog>
    )
  }
  // Only a download has figures. In the other phases the bar stands full at 100 and the text
  // speaks of restarting.
  const isDownloading = phase === 'downloading'
  return (
    <Dialog
      role="alertdialog"
      icon={<ProductMark size={32} />}
      title={t(`app.appUpdate.${phase}Title`, { version })}
      titleIcon={<LoaderCircle className="spinner" />}
      explanation={t(`app.appUpdate.${phase}Detail`)}
    >
      <progress
        max={100}
        value={isDownloading ? Math.round(update.percent) : 100}
        aria-label={t('app.appUpdate.progress')}
      />
      <small className="application-update-figures">
        {isDownloading ? formatUpdateProgress(update) : t('app.appUpdate.restarting')}
      </small>
    </Dialog>
  )
}

/** The dialog was there before it had a button. */
function CloseButton() {
  const { t } = useTranslator()
  // As a component of its own, the button mounts together with the failure form, so the hook
  // starts at that moment and not when the progress dialog opened.
  const button = useInitialFocus<HTMLButtonElement>()

  return (
    <button ref={button} type="submit" className="primary-button">
      {t('common.actions.close')}
    </button>
  )
}
