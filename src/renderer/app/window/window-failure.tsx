/*
 * Catches errors thrown while the window is drawn and puts a failure card in its place. The card
 * shows the error and offers a retry and a choice of another machine. The boundary tries the
 * window again on a retry, and by itself when the active machine or the state of its connection
 * changes.
 */
import { CircleAlert, RotateCw } from 'lucide-react'
import type { ReactNode } from 'react'
import { ErrorBoundary, type FallbackProps } from 'react-error-boundary'
import { errorMessage } from '../../../domain/error-message'
import { FailedSwitchDialog } from '../../features/machines/failed-switch-dialog'
import { OpenServerDialog } from '../../features/machines/open-server-dialog'
import { ServiceUpdateConsent } from '../../features/machines/service-update-consent'
import { ServiceUpdateProgress } from '../../features/machines/service-update-progress'
import { useTranslator } from '../../kit/localization/use-translator'
import { useShell } from '../../model/state/shell-store'
import { useMachineName } from '../../model/state/use-machine-name'
import { ServerSwitcher } from '../rail/server-switcher'
import { ConfirmationDialog } from './confirmation-dialog'
import './window-failure.css'

/** Whatever a machine makes of the window, the others can still be chosen. */
export function WindowBoundary({ children }: { children: ReactNode }) {
  const machine = useShell(({ activeConnectionId }) => activeConnectionId)
  const connectionState = useShell(state => state.connectionState)

  // A change in either reset key clears the error. Choosing another machine on the card changes
  // the first, and a connection that comes back changes the second. Errors from event handlers or
  // asynchronous work do not reach a React error boundary.
  return (
    <ErrorBoundary FallbackComponent={WindowFailure} resetKeys={[machine, connectionState]}>
      {children}
    </ErrorBoundary>
  )
}

/**
 * An error thrown in here is not caught by the same boundary, so the card should depend on as
 * little as possible.
 */
function WindowFailure({ error, resetErrorBoundary }: FallbackProps) {
  const { t } = useTranslator()
  const machine = useMachineName()

  // The fallback replaces all children of the boundary, the usual dialogs among them. Those needed
  // for a change of machine are therefore mounted again here, and never twice at once.
  return (
    <>
      <main className="window-failure">
        <section className="floating window-failure-card">
          <CircleAlert />
          <div role="alert">
            <h2>{t('shell.windowFailure.title', { machine })}</h2>
            <p>{t('shell.windowFailure.detail')}</p>
            <pre className="code-block">{errorMessage(error)}</pre>
          </div>
          <ServerSwitcher />
          <button type="button" className="primary-button" onClick={resetErrorBoundary}>
            <RotateCw />
            {t('common.actions.retry')}
          </button>
        </section>
      </main>
      {/* What a change to another machine may have to ask or to tell. */}
      <FailedSwitchDialog />
      <OpenServerDialog />
      <ConfirmationDialog />
      <ServiceUpdateProgress />
      <ServiceUpdateConsent />
    </>
  )
}
