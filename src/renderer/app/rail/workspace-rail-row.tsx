/*
 * Renders a workspace as a group in the rail: a header row to fold, select, rename, drag or close
 * it, and below that, unless it is folded, its live agents and the remaining tabs. The fold is not
 * kept here but worked out from leftRailSections in the shell store and from whether an agent is
 * live. A drag is left to startListReorderDrag, while onLift tells the parent which workspace is
 * in the air. A tab with a live agent is represented by the agent's row and left out of the tabs.
 */
import { ChevronDown } from 'lucide-react'
import { memo, type PointerEvent, useEffect, useRef } from 'react'
import { tallyAgentStates } from '../../../domain/agents/agent-activity'
import { isWorkspaceSectionCollapsed, toggleWorkspaceSection } from '../../../domain/workspaces/rail-sections'
import type { Workspace } from '../../../domain/workspaces/snapshot'
import { liveWorkspaceAgents } from '../../../domain/workspaces/snapshot-lookups'
import { workspaceName } from '../../../domain/workspaces/workspace-name'
import { WorkspaceAgentBadges } from '../../features/agents/workspace-agent-badges'
import { closeWorkspaceWithConfirm } from '../../features/workspaces/close-workspace'
import { moveWorkspace } from '../../features/workspaces/move-workspace'
import { openWorkspaceMenu, openWorkspaceRename } from '../../features/workspaces/workspace-menu'
import { startListReorderDrag } from '../../kit/drags/list-reorder-drag'
import { useTranslator } from '../../kit/localization/use-translator'
import { classNames } from '../../kit/look/class-names'
import { useHoverPreview } from '../../kit/popups/use-hover-preview'
import { changeLeftRailSections } from '../../model/selection/left-rail-sections'
import { selectWorkspace } from '../../model/selection/select-terminals'
import { useShell } from '../../model/state/shell-store'
import { RowClose } from './row-close'
import { WorkspaceAgentRow } from './workspace-agent-row'
import { WorkspacePreviewCard } from './workspace-preview-card'
import { WorkspaceTabs } from './workspace-tabs'
import './workspace-rail-row.css'

interface WorkspaceRailRowProps {
  workspace: Workspace
  /** The row is being dragged to another place. */
  isLifted: boolean
  /**
   * Gets the workspace's id when a drag starts and null when it ends. It should be the same
   * function at each render, or the memo around the row has no effect.
   */
  onLift: (workspaceId: string | null) => void
}

/** A workspace, and unless it is folded, its agents and other tabs. */
export const WorkspaceRailRow = memo(function WorkspaceRailRow({
  workspace,
  isLifted,
  onLift,
}: WorkspaceRailRowProps) {
  const { t } = useTranslator()
  const row = useRef<HTMLDivElement>(null)
  const { anchor, hoverProps } = useHoverPreview()
  const { id, sessionTabs } = workspace
  const name = workspaceName(workspace)
  const agents = liveWorkspaceAgents(workspace)
  // The filter for the remaining tabs looks them up here by reference, so the entries have to
  // carry the very objects of sessionTabs and not copies. A tab that occurs twice, for two agents,
  // does no harm.
  const agentTabs = agents.map(({ tab }) => tab)
  const isSelected = useShell(({ selectedWorkspaceId }) => selectedWorkspaceId === id)
  // railAgents asks the same question with the same arguments to number the shortcuts. The two
  // have to agree, or the numbers would count agents that are folded away, or pass over some that
  // are shown.
  const isCollapsed = useShell(({ leftRailSections }) =>
    isWorkspaceSectionCollapsed(leftRailSections, id, agents.length > 0),
  )

  // Runs when the workspace becomes the selected one, and on mounting if it is that already. With
  // 'nearest' the list does not move if the header row is fully in view.
  useEffect(() => {
    if (isSelected) row.current?.scrollIntoView({ block: 'nearest' })
  }, [isSelected])

  // Hands over the fold as it is shown now. The id alone would not tell it, since it depends on
  // the live agents too.
  const toggle = () => changeLeftRailSections(toggleWorkspaceSection(id, isCollapsed))
  // Gets the presses that bubble up to the header row. The disclosure button and RowClose stop
  // theirs, so pressing them starts no drag, whereas the button with the name lets them through
  // and can serve as a handle. The item selector takes only direct children of the list with the
  // class of a workspace group, which leaves out the temporary tabs in the same list.
  const startReorder = (press: PointerEvent<HTMLElement>) =>
    startListReorderDrag(press, {
      list: press.currentTarget.closest<HTMLElement>('.workspace-list')!,
      itemSelector: ':scope > .workspace-group',
      sourceId: id,
      // Reads the data-workspace-id that the group's outer element carries, so the two must be
      // changed together. The parameter hides the ref of the same name, which points to the header
      // row and not to the group.
      idOf: row => row.dataset.workspaceId,
      onStart: () => onLift(id),
      onDrop: moveWorkspace,
      // Takes back what onStart set. Without it the parent would keep the row lifted and the list
      // marked as being sorted.
      onEnd: () => onLift(null),
    })

  return (
    <div className={classNames('workspace-group', { 'is-lifted': isLifted })} data-workspace-id={id}>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the keys for the menu come from its buttons */}
      <div
        ref={row}
        className={classNames('row workspace-row', { 'is-active': isSelected })}
        onPointerDown={startReorder}
        onContextMenu={press => openWorkspaceMenu(press, workspace)}
        {...hoverProps}
      >
        <button
          type="button"
          className="workspace-disclosure"
          aria-expanded={!isCollapsed}
          aria-label={t(isCollapsed ? 'app.sidebar.expand' : 'app.sidebar.collapse', { name })}
          onPointerDown={press => press.stopPropagation()}
          onClick={toggle}
        >
          <ChevronDown />
        </button>
        <button
          type="button"
          className="workspace-select"
          onClick={() => selectWorkspace(id)}
          onDoubleClick={() => openWorkspaceRename(workspace)}
        >
          <span className="workspace-name">{name}</span>
        </button>
        {isCollapsed && (
          <WorkspaceAgentBadges tally={tallyAgentStates(agents.map(({ agent }) => agent.state))} />
        )}
        <RowClose
          className="workspace-close"
          label={t('app.sidebar.close', { name })}
          onClose={() => closeWorkspaceWithConfirm(workspace)}
        />
      </div>
      {anchor && <WorkspacePreviewCard anchor={anchor} workspace={workspace} />}
      {!isCollapsed && (
        <div className="workspace-children">
          {agents.map(entry => (
            <WorkspaceAgentRow key={entry.pane.id} {...entry} workspace={workspace} />
          ))}
          <WorkspaceTabs
            workspaceId={id}
            tabs={sessionTabs.filter(tab => !agentTabs.includes(tab))}
            hasAgents={agents.length > 0}
          />
        </div>
      )}
    </div>
  )
})
