/*
 * Shows an alert while connected, as long as the snapshot has panes with a restoration issue that
 * the user has not dealt with. Submitting hands the ids of the listed panes over for closing;
 * Later and closing the dialog both leave them. Its state lives in a shared notice and the shell
 * store, so the component keeps none itself.
 */
import { TriangleAlert } from 'lucide-react'
import { Dialog } from '../../kit/dialogs/dialog'
import { useTranslator } from '../../kit/localization/use-translator'
import { useShell } from '../../model/state/shell-store'
import {
  dismissUnavailableTerminals,
  leaveUnavailableTerminals,
  unavailableTerminalsNotice,
} from './dismiss-unavailable-terminals'
import { restorationIssuePanes } from './unavailable-terminals'

/** Tells which terminals the service could not restore, and closes them. */
export function UnavailableTerminalsDialog() {
  const { t } = useTranslator()
  const isConnected = useShell(({ connectionState }) => connectionState === 'connected')
  const snapshot = useShell(state => state.snapshot)
  const connection = useShell(state => state.serviceIdentity)
  const { phase, keptPaneIds, leftOn } = unavailableTerminalsNotice.use(notice => notice)
  // With issues in panes a, b and c, and b among the kept ones, two are left and the text gives
  // the count 2.
  const panes = restorationIssuePanes(snapshot).filter(({ id }) => !keptPaneIds.includes(id))
  const [pane] = panes
  // Having left the dialog holds for that service identity only: once the store has another, it
  // can show again.
  if (!isConnected || !pane || leftOn === connection) return null

  return (
    <Dialog
      role="alertdialog"
      icon={<TriangleAlert />}
      title={t('app.unavailableTerminal.title')}
      explanation={
        panes.length === 1
          ? t('app.unavailableTerminal.closeOne', { name: pane.tabName })
          : t('app.unavailableTerminal.closeMany', { count: panes.length })
      }
      onSubmit={() => dismissUnavailableTerminals(panes.map(({ id }) => id))}
      onClose={leaveUnavailableTerminals}
      closesOnOutsidePress
      footer={
        <>
          <button type="button" className="button" onClick={leaveUnavailableTerminals}>
            {t('common.actions.later')}
          </button>
          <button type="submit" className="primary-button" disabled={phase === 'closing'}>
            {phase === 'closing' ? t('app.unavailableTerminal.closing') : t('common.actions.ok')}
          </button>
        </>
      }
    >
      {phase === 'failed' && (
        <p className="dialog-explanation" role="status">
          {t('app.unavailableTerminal.retryHint')}
        </p>
      )}
    </Dialog>
  )
}
