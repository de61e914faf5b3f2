import { SquareTerminal } from 'lucide-react'
import { isAgentPresent, isStaleIdleAgent } from '../../../domain/agents/agent-state'
import type { SessionTab } from '../../../domain/workspaces/snapshot'
import { EMPTY_TEMPORARY_TABS } from '../../../domain/workspaces/snapshot-lookups'
import { useAgentTitle } from '../../features/agents/agent-names'
import { closeSessionTabWithConfirm } from '../../features/workspaces/close-terminals'
import { openTabMenu } from '../../features/workspaces/tab-menu'
import { AgentKindIcon } from '../../kit/agents/agent-kind-icon'
import { AgentStatusIndicator } from '../../kit/agents/agent-status-indicator'
import { AppKindIcon } from '../../kit/agents/app-kind-icon'
import { useTranslator } from '../../kit/localization/use-translator'
import { classNames } from '../../kit/look/class-names'
import { selectTemporaryTab } from '../../model/selection/select-terminals'
import { useShell } from '../../model/state/shell-store'
import { rail } from './rail-store'
import { RowClose } from './row-close'
import './temporary-tabs.css'

/** The machine's tabs that belong to no workspace. */
export function TemporaryTabs() {
  const { t } = useTranslator()
  const tabs = useShell(({ snapshot }) => snapshot?.temporaryTabs ?? EMPTY_TEMPORARY_TABS)
  if (tabs.length === 0) return null

  return (
    <div className="temporary-terminal-group">
      <div className="rail-section-heading temporary-terminal-heading">
        <SquareTerminal />
        <span>{t('app.sidebar.temporaryTabs')}</span>
      </div>
      {tabs.map(tab => (
        <TemporaryTab key={tab.id} tab={tab} />
      ))}
    </div>
  )
}

function TemporaryTab({ tab }: { tab: SessionTab }) {
  const { t } = useTranslator()
  const isSelected = useShell(({ selectedSessionTabId }) => selectedSessionTabId === tab.id)
  const agent = tab.panes.find(pane => pane.agent && isAgentPresent(pane.agent.state))?.agent
  const agentLabel = useAgentTitle(agent)
  const isStale = rail.use(({ now }) => (agent ? isStaleIdleAgent(agent, now) : false))
  const label = tab.customName || (agent ? agentLabel : tab.name)
  const shownLabel = label || t(agent ? 'common.labels.untitled' : 'app.labels.tab')

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the keys for the menu come from its buttons
    <div
      className={classNames('row session-row temporary-session-row', {
        'is-active': isSelected,
        'is-stale': isStale,
      })}
      title={tab.workingDirectory}
      onContextMenu={press => openTabMenu(press, tab)}
    >
      <button type="button" className="session-select" onClick={() => selectTemporaryTab(tab)}>
        <span className="temporary-tab-icon">
          {agent ? <AgentKindIcon kind={agent.kind} /> : <AppKindIcon appKind={tab.appKind} />}
        </span>
        <span className={classNames('session-label', { 'is-untitled': !label })}>{shownLabel}</span>
        {tab.panes.length > 1 && <small>{tab.panes.length}</small>}
        {agent && <AgentStatusIndicator state={agent.state} />}
      </button>
      <RowClose
        className="session-close"
        name={shownLabel}
        onClose={() => closeSessionTabWithConfirm(tab.id)}
      />
    </div>
  )
}
