import { SquareTerminal } from 'lucide-react'
import { isAgentPresent, isStaleIdleAgent } from '../../../domain/agents/agent-state'
import type { SessionTab } from '../../../domain/workspaces/snapshot'
import { EMPTY_TEMPORARY_TABS } from '../../../domain/workspaces/snapshot-lookups'
import { useTranslator } from '../../localization/use-translator'
import { AgentKindIcon } from '../agents/agent-kind-icon'
import { agentName } from '../agents/agent-names'
import { AgentStatusIndicator } from '../agents/agent-status-indicator'
import { classNames } from '../look/class-names'
import { selectTemporaryTab } from '../selection/select-terminals'
import { useShell } from '../state/shell-store'
import { AppKindIcon } from '../terminals/app-kind-icon'
import { closeSessionTabWithConfirm } from '../workspaces/close-terminals'
import { openTabMenu } from '../workspaces/tab-menu'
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
  const agentLabel = useShell(state => agent && agentName(state, agent))
  const isStale = useShell(({ now }) => (agent ? isStaleIdleAgent(agent, now) : false))
  const label = tab.customName || agentLabel || tab.name

  return (
    <div
      className={classNames('row session-row temporary-session-row', {
        'is-active': isSelected,
        'is-stale': isStale,
      })}
      title={tab.workingDirectory}
    >
      <button
        type="button"
        className="session-select"
        onClick={() => selectTemporaryTab(tab)}
        onContextMenu={press => openTabMenu(press, tab)}
      >
        <span className="temporary-tab-icon">
          {agent ? <AgentKindIcon kind={agent.kind} /> : <AppKindIcon appKind={tab.appKind} />}
        </span>
        <span className={classNames('session-label', { 'is-untitled': !label })}>
          {label || t('app.labels.tab')}
        </span>
        {tab.panes.length > 1 && <small>{tab.panes.length}</small>}
        {agent && <AgentStatusIndicator state={agent.state} />}
      </button>
      <RowClose
        className="session-close"
        name={label || t('app.labels.tab')}
        onClose={() => closeSessionTabWithConfirm(tab.id)}
      />
    </div>
  )
}
