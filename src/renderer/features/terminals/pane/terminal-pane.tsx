/*
 * Puts a terminal pane together from its header, its surface, the agent's prompts and a few
 * floating notices. Most of what it shows is read from the shell state by pane id, and the surface
 * reports back through a callback whether it is being waited for. Only the surface sits in the
 * error boundary, so when it fails to render, the header, prompts and notices remain.
 */
import { Unlink } from 'lucide-react'
import { memo, useState } from 'react'
import { ErrorBoundary } from 'react-error-boundary'
import { findPaneInSnapshot } from '../../../../domain/workspaces/snapshot-lookups'
import { useTranslator } from '../../../kit/localization/use-translator'
import { classNames } from '../../../kit/look/class-names'
import { ViewFailure } from '../../../kit/look/view-notice'
import { frontLeafId } from '../../../model/selection/front-view'
import { useShell } from '../../../model/state/shell-store'
import { AgentPrompts } from '../../prompts/agent-prompts'
import { terminalReviews } from '../../reviews/terminals/terminal-reviews'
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
  // The selector yields a plain boolean, so a change of focus between two other panes leaves its
  // result as it was.
  const isFocused = useShell(state => frontLeafId(state) === paneId)
  // Also true for a pane the snapshot does not hold, since only a restoration issue makes it
  // false. While it is false, the surface is not mounted.
  const isRestored = useShell(({ snapshot }) => !findPaneInSnapshot(snapshot, paneId)?.pane.restorationIssue)
  const isDisconnected = terminalReviews.use(({ disconnectedPaneIds }) =>
    disconnectedPaneIds.includes(paneId),
  )
  // Set by the surface but shown outside it, in the status region. The value outlives an unmounted
  // surface, which is why the notice also asks for a restored pane.
  const [isAwaited, setAwaited] = useState(false)
  // An exited pane keeps its surface, and the notice is laid over it.
  const hasExited = useShell(({ snapshot }) => findPaneInSnapshot(snapshot, paneId)?.pane.exited)

  return (
    <section className={classNames('terminal-pane', { 'is-focused': isFocused })} data-pane-id={paneId}>
      <PaneHeader paneId={paneId} isAlone={isAlone} />
      {isRestored && (
        <ErrorBoundary FallbackComponent={ViewFailure}>
          <TerminalSurface paneId={paneId} onAwaited={setAwaited} />
        </ErrorBoundary>
      )}
      <AgentPrompts paneId={paneId} />
      {/* Many screen readers say only what comes into a region that is there already. */}
      <div className="pane-states" role="status">
        {isDisconnected && (
          <p className="floating-label pane-disconnected">
            <Unlink />
            {t('shell.terminal.review.disconnected')}
          </p>
        )}
        {isRestored && isAwaited && (
          <p className="floating-label pane-awaited appears-late">{t('shell.terminal.awaitingFolder')}</p>
        )}
        {isRestored && hasExited && (
          <p className="floating-label pane-exited">{t('browser.agentDialog.exited')}</p>
        )}
      </div>
    </section>
  )
})
