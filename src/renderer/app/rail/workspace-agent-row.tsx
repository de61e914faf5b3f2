/*
 * Renders one agent of a workspace as a row that chooses the agent's pane on a click, opens the
 * agent's menu on a right click, and shows a preview card while useHoverPreview supplies an
 * anchor. The shortcut is no property of the agent but follows from its place in railAgents, so it
 * can move when another agent appears or a workspace is folded.
 */
import { isStaleIdleAgent } from '../../../domain/agents/agent-state'
import type { Workspace } from '../../../domain/workspaces/snapshot'
import type { AgentEntry } from '../../../domain/workspaces/snapshot-lookups'
import { openAgentMenu } from '../../features/agents/agent-menu'
import { useAgentTitle } from '../../features/agents/agent-names'
import { AgentPreviewCard } from '../../features/agents/history/agent-preview-card'
import { AgentKindIcon } from '../../kit/agents/agent-kind-icon'
import { AgentStatusIndicator } from '../../kit/agents/agent-status-indicator'
import { shortcutLabel } from '../../kit/keys/shortcut-label'
import { useTranslator } from '../../kit/localization/use-translator'
import { classNames } from '../../kit/look/class-names'
import { useHoverPreview } from '../../kit/popups/use-hover-preview'
import { choosePane } from '../../model/selection/select-terminals'
import type { ShellState } from '../../model/state/shell-state'
import { useShell } from '../../model/state/shell-store'
import { railAgents } from './rail-agents'
import { rail } from './rail-store'

export function WorkspaceAgentRow({ agent, pane, tab, workspace }: AgentEntry & { workspace: Workspace }) {
  const { t } = useTranslator()
  const title = useAgentTitle(agent)
  const isSelected = useShell(({ selectedPaneId }) => selectedPaneId === pane.id)
  const isStale = rail.use(({ now }) => isStaleIdleAgent(agent, now))
  // The selector returns a plain string, so a change elsewhere in the store that leaves this
  // agent's shortcut alone gives an equal result.
  const shortcut = useShell(state => agentShortcut(state, pane.id))
  const { anchor, hoverProps } = useHoverPreview()
  // An empty name gets the general label too, which ?? would let through.
  const tabName = tab.name || t('app.labels.tab')

  return (
    <>
      <button
        type="button"
        className={classNames('row workspace-agent-row', { 'is-active': isSelected, 'is-stale': isStale })}
        aria-keyshortcuts={shortcut}
        onClick={() => choosePane(workspace.id, pane.id)}
        onContextMenu={press => openAgentMenu(press, agent)}
        {...hoverProps}
      >
        <AgentKindIcon kind={agent.kind} />
        <span className={classNames('workspace-agent-title', { 'is-untitled': !title })}>
          {title ?? t('common.labels.untitled')}
        </span>
        {shortcut && <kbd className="agent-monitor-shortcut">{shortcutLabel(shortcut)}</kbd>}
        <AgentStatusIndicator state={agent.state} />
      </button>
      {anchor && (
        <AgentPreviewCard
          source="live"
          anchor={anchor}
          agent={agent}
          workspace={workspace}
          tabName={tabName}
        />
      )}
    </>
  )
}

/** Only the first nine agents have one. */
function agentShortcut(state: ShellState, paneId: string): string | undefined {
  const withShortcut = railAgents(state).slice(0, 9)
  // The third agent has index 2 and gets number 3, hence the key 'agent-3'. A pane beyond the
  // ninth, or one not in the list, has index -1 and gets number 0. With no binding under 'agent-0'
  // the result is undefined, and the row leaves out its key hint.
  const number = withShortcut.findIndex(({ pane }) => pane.id === paneId) + 1
  // The wider type accepts a key put together at run time, and makes the result undefined where no
  // binding exists.
  const keybindings: Partial<Record<string, string>> = state.preferences.keybindings
  return keybindings[`agent-${number}`]
}
