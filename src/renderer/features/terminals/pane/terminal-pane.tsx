import { memo } from 'react'
import { ErrorBoundary, type FallbackProps } from 'react-error-boundary'
import { errorMessage } from '../../../../domain/error-message'
import { findPaneInSnapshot } from '../../../../domain/workspaces/snapshot-lookups'
import { useTranslator } from '../../../kit/localization/use-translator'
import { classNames } from '../../../kit/look/class-names'
import { focusPane } from '../../../model/selection/select-terminals'
import { useShell } from '../../../model/state/shell-store'
import { TerminalSurface } from '../surface/terminal-surface'
import { PaneHeader } from './pane-header'
import './terminal-pane.css'

interface TerminalPaneProps {
  paneId: string
  /** Nothing else is on the canvas. */
  isAlone: boolean
}

/** One terminal of the workbench. */
export const TerminalPane = memo(function TerminalPane({ paneId, isAlone }: TerminalPaneProps) {
  const { t } = useTranslator()
  const isFocused = useShell(({ selectedPaneId }) => selectedPaneId === paneId)
  const isRestored = useShell(({ snapshot }) => !findPaneInSnapshot(snapshot, paneId)?.pane.restorationIssue)
  const hasExited = useShell(({ snapshot }) => findPaneInSnapshot(snapshot, paneId)?.pane.exited)

  return (
    <section
      className={classNames('terminal-pane', { 'is-focused': isFocused })}
      data-pane-id={paneId}
      onPointerDown={() => focusPane(paneId)}
    >
      {!isAlone && <PaneHeader paneId={paneId} />}
      {isRestored && (
        <ErrorBoundary FallbackComponent={PaneFailure}>
          <TerminalSurface paneId={paneId} />
        </ErrorBoundary>
      )}
      {isRestored && hasExited && (
        <p className="floating-label pane-exited" role="status">
          {t('browser.agentDialog.exited')}
        </p>
      )}
    </section>
  )
})

/** Stands in for a terminal that cannot be drawn. The other panes go on. */
function PaneFailure({ error }: FallbackProps) {
  return (
    <p className="pane-notice" role="alert">
      {errorMessage(error)}
    </p>
  )
}
