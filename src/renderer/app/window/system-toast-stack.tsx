import { FileTransferCenter } from '../../features/files/transfers/file-transfer-center'
import { useTranslator } from '../../kit/localization/use-translator'
import { SystemToast } from '../../kit/toasts/system-toast'
import { useShell } from '../../model/state/shell-store'
import { removeToast } from '../../model/toasts/shown-toasts'
import '../../kit/toasts/system-toasts.css'

/** The transfers and the short notices in the window's lower right corner, the newest nearest to it. */
export function SystemToastStack() {
  const { t } = useTranslator()
  const toasts = useShell(state => state.toasts)
  // Their time begins when they can be seen.
  const isCovered = useShell(({ launchPhase }) => launchPhase === 'visible')

  return (
    <div className="system-toast-stack">
      <FileTransferCenter />
      <section aria-label={t('shell.toast.stack')} aria-live="polite">
        {!isCovered &&
          toasts.toReversed().map(toast => <SystemToast key={toast.id} toast={toast} onGone={removeToast} />)}
      </section>
    </div>
  )
}
