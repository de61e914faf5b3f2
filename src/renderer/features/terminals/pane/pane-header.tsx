/*
 * Draws the bar above a terminal pane: its agent's state, its name and the buttons for reviews,
 * zoom and closing. The outer component decides whether there is a bar at all, and the inner one
 * reads the shell state and connects the actions. A press on the bar starts a drag where that is
 * allowed, while presses on the buttons are stopped before they reach it.
 */
import { Maximize2, X } from 'lucide-react'
import { findPaneInSnapshot } from '../../../../domain/workspaces/snapshot-lookups'
import { AgentStatusIndicator } from '../../../kit/agents/agent-status-indicator'
import { shortcutLabel } from '../../../kit/keys/shortcut-label'
import { useTranslator } from '../../../kit/localization/use-translator'
import { classNames } from '../../../kit/look/class-names'
import { IconButton } from '../../../kit/look/icon-button'
import { controlledTab } from '../../../model/leases/tab-control'
import { canZoom, toggleZoom } from '../../../model/selection/select-terminals'
import { useShell } from '../../../model/state/shell-store'
import { dragView } from '../../../model/workbench/view-drag'
import { type ReviewConnection, useReviewConnections } from '../../reviews/connections/review-connections'
import { ReviewMenu } from '../../reviews/connections/review-menu'
import { closePaneWithConfirm } from '../../workspaces/close-terminals'
import { paneName } from './pane-name'
import './pane-header.css'

/**
 * Both values are handed on to the inner header unchanged.
 */
interface PaneHeaderProps {
  paneId: string
  /** Nothing else is on the canvas. */
  isAlone: boolean
}

/** Tells the panes of a group apart, and is the handle that moves one. Alone, a pane has it only for its reviews. */
export function PaneHeader({ paneId, isAlone }: PaneHeaderProps) {
  // The hook runs before the condition, since React needs the same hooks in the same order on each
  // render.
  const reviews = useReviewConnections(paneId)
  // A pane that is alone and has no reviews renders false, which React shows as nothing.
  return (!isAlone || reviews.length > 0) && <Header paneId={paneId} isAlone={isAlone} reviews={reviews} />
}

interface HeaderProps extends PaneHeaderProps {
  reviews: readonly ReviewConnection[]
}

/**
 * Being a component of its own, it reads the shell state only while the bar is shown. For a pane
 * that is alone, only the review menu can appear among the buttons, because zoom and close both
 * require company.
 */
function Header({ paneId, isAlone, reviews }: HeaderProps) {
  const { t } = useTranslator()
  const name = useShell(state => paneName(state, paneId))
  // This is the tooltip while the bar cannot be dragged. A pane that is not in the snapshot gives
  // undefined, and so no tooltip.
  const directory = useShell(({ snapshot }) => findPaneInSnapshot(snapshot, paneId)?.pane.cwd)
  // Without an agent this is undefined, and the indicator is left out.
  const agentState = useShell(({ snapshot }) => findPaneInSnapshot(snapshot, paneId)?.pane.agent?.state)
  const isZoomable = useShell(canZoom)
  // The shortcut may be unset, in which case the button's tooltip falls back to its plain label.
  const zoomStroke = useShell(({ preferences }) => preferences.keybindings['zoom-pane'])
  // Moving a pane changes the service's tabs, which only the window in control may do.
  const isDraggable = useShell(state => !isAlone && controlledTab(state) !== undefined)

  return (
    <header
      className={classNames('view-bar pane-header', { 'is-draggable': isDraggable })}
      title={isDraggable ? t('shell.terminal.dragToMove', { name }) : directory}
      onPointerDown={isDraggable ? press => dragView(press, paneId) : undefined}
    >
      {agentState && <AgentStatusIndicator state={agentState} />}
      <span className="pane-title">{name}</span>
      <span className="pane-actions" data-drag-ghost-exclude onPointerDown={press => press.stopPropagation()}>
        {reviews.length > 0 && <ReviewMenu paneId={paneId} connections={reviews} />}
        {isZoomable && !isAlone && (
          <IconButton
            label={t('shell.terminal.maximize')}
            title={
              zoomStroke
                ? t('shell.terminal.maximizeWithShortcut', { shortcut: shortcutLabel(zoomStroke) })
                : t('shell.terminal.maximize')
            }
            onClick={() => toggleZoom(paneId)}
          >
            <Maximize2 />
          </IconButton>
        )}
        {!isAlone && (
          <IconButton
            className="pane-close"
            label={t('shell.terminal.closePane')}
            onClick={() => closePaneWithConfirm(paneId)}
          >
            <X />
          </IconButton>
        )}
      </span>
    </header>
  )
}
