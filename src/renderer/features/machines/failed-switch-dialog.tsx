/*
 * Shows a failed switch for as long as its slot holds one. It names both machines, adds advice
 * that fits the cause, and prints the raw message below.
 */
import { CircleAlert } from 'lucide-react'
import { connectionFailureCause } from '../../../domain/machines/connection-failure'
import { Dialog } from '../../kit/dialogs/dialog'
import { useTranslator } from '../../kit/localization/use-translator'
import { connectionSwitchFailure } from './connection-dialogs'

/** Tells that another machine was not reached, and that the shown one still is. */
export function FailedSwitchDialog() {
  const { t } = useTranslator()
  const failure = connectionSwitchFailure.use()
  if (!failure) return null
  // An 'offline' cause adds no advice of its own. Other causes put theirs on a second line.
  const cause = connectionFailureCause(failure.message)

  // Submitting and dismissing do the same: the window never left the previous machine, so emptying
  // the slot is all there is to do.
  return (
    <Dialog
      role="alertdialog"
      icon={<CircleAlert />}
      title={t('app.connection.failedTitle', { machine: failure.failedMachineName })}
      explanation={
        <>
          {t('app.connection.failedDetail', { machine: failure.previousMachineName })}
          {cause !== 'offline' && (
            <>
              <br />
              {t(`shell.connection.${cause}.detail`)}
            </>
          )}
        </>
      }
      onSubmit={connectionSwitchFailure.close}
      onClose={connectionSwitchFailure.close}
      footer={
        <button type="submit" className="primary-button">
          {t('common.actions.ok')}
        </button>
      }
    >
      <pre className="code-block">{failure.message}</pre>
    </Dialog>
  )
}
