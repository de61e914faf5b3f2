/*
 * Frames one terminal with a header, unless it is alone, and a host element holding its name. A
 * press anywhere inside focuses the pane, and the highlight follows from the store.
 */
import { memo } from 'react'
import { classNames } from '../look/class-names'
import { focusPane } from '../selection/select-terminals'
import { useShell } from '../state/shell-store'
import { PaneHeader } from './pane-header'
import { paneName } from './pane-name'
import './terminal-pane.css'

interface TerminalPaneProps {
  paneId: string
  /** Nothing else is on the canvas. */
  isAlone: boolean
}

/** One terminal of the workbench. */
export const TerminalPane = memo(function TerminalPane({ paneId, isAlone }: TerminalPaneProps) {
  const name = useShell(state => paneName(state, paneId))
  // Compared inside the selector, so a change of focus redraws the pane that loses it and the one
  // that gains it, not the others.
  const isFocused = useShell(({ selectedPaneId }) => selectedPaneId === paneId)

  return (
    <section
      className={classNames('terminal-pane', { 'is-focused': isFocused })}
      data-pane-id={paneId}
      onPointerDown={() => focusPane(paneId)}
    >
      {!isAlone && <PaneHeader paneId={paneId} />}
      <div className="terminal-host">{name}</div>
    </section>
  )
})
