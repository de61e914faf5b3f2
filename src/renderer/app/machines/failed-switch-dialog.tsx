/*
 * Shows `connectionSwitchFailure` from the shell store for as long as it is set, with both machine
 * names in the text and the raw message below. It only informs: no way out of it tries the switch
 * again.
 */
import { CircleAlert } from 'lucide-react'
import { useTranslator } from '../../localization/use-translator'
import { Dialog } from '../dialogs/dialog'
import { shell, useShell } from '../state/shell-store'

/** Tells that another machine was not reached, and that the shown one still is. */
export function FailedSwitchDialog() {
  const { t } = useTranslator()
  const failure = useShell(({ connectionSwitchFailure }) => connectionSwitchFailure)
  if (!failure) return null

  return (
    <Dialog
      role="alertdialog"
      icon={<CircleAlert />}
      title={t('app.connection.failedTitle', { machine: failure.failedMachineName })}
      explanation={t('app.connection.failedDetail', { machine: failure.previousMachineName })}
      onSubmit={forgetFailure}
      onClose={forgetFailure}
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

/**
 * Clearing the store is what closes the dialog: the component then draws nothing, and `Dialog`
 * gives the keyboard back as it unmounts.
 */
function forgetFailure(): void {
  shell.setState({ connectionSwitchFailure: null })
}
