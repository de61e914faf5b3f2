/*
 * Draws the card over the workbench from the connection state, the failure message and the shown
 * machine's name. The choice of texts is left to connectionBlock, whose null leaves the workbench
 * uncovered. Its retry starts a new attempt, whose result comes back through the same store.
 */
import { CloudOff, LoaderCircle, RotateCw } from 'lucide-react'
import { useTranslator } from '../../kit/localization/use-translator'
import { shell, useShell } from '../../model/state/shell-store'
import { useMachineName } from '../../model/state/use-machine-name'
import { connectToSavedMachine } from './connect-machine'
import { type ConnectionBlockContent, connectionBlock } from './connection-block'
import { reconnectsByItself } from './keep-reconnecting'
import './connection-overlay.css'

/** Covers the workbench while its machine cannot be used. */
export function ConnectionOverlay() {
  // connectionBlock takes its texts from the global t, so this hook is what ties the component to
  // a change of language.
  useTranslator()
  const state = useShell(({ connectionState }) => connectionState)
  const machine = useMachineName()
  const message = useShell(({ connectionFailureReason }) => connectionFailureReason)
  const automaticRetry = useShell(reconnectsByItself)
  const block = connectionBlock(state, machine, message, automaticRetry)

  return block && <ConnectionBlock block={block} onRetry={connectAgain} />
}

/**
 * Reads the id at the click, not at the last render. An id without a saved profile leads to this
 * computer. The promise can be dropped because a failure is shown through the store.
 */
function connectAgain(): void {
  void connectToSavedMachine(shell.getState().activeConnectionId)
}

function ConnectionBlock({ block, onRetry }: { block: ConnectionBlockContent; onRetry: () => void }) {
  const { t } = useTranslator()
  const isFailure = block.kind === 'failure'

  return (
    <div className="connection-block" role={isFailure ? 'alert' : 'status'} aria-live="polite">
      <section className="floating connection-card">
        {isFailure ? <CloudOff className="connection-icon" /> : <LoaderCircle className="spinner" />}
        <h2>{block.title}</h2>
        <p>{block.detail}</p>
        {isFailure && (
          <>
            {block.message && <pre className="code-block">{block.message}</pre>}
            <button type="button" className="primary-button" onClick={onRetry}>
              <RotateCw />
              {t('common.actions.retry')}
            </button>
            {block.automaticRetry && <small>{t('shell.connection.retryingAutomatically')}</small>}
          </>
        )}
      </section>
    </div>
  )
}
