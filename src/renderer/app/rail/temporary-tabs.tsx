/*
 * Lists the tabs that stand outside the workspaces in one group: first the browser pages without a
 * workspace, then the snapshot's temporary terminal tabs. Both lists come from the shell store,
 * and the group disappears when both are empty. The two kinds of row share their classes and close
 * button but differ in the rest: a page closes itself after a check, while a terminal tab has a
 * context menu and takes its look from an agent found in its panes.
 */
import { Globe, SquareTerminal } from 'lucide-react'
import { useShallow } from 'zustand/react/shallow'
import { isAgentPresent, isStaleIdleAgent } from '../../../domain/agents/agent-state'
import type { BrowserTabView } from '../../../domain/browser/browser-tab'
import type { SessionTab } from '../../../domain/workspaces/snapshot'
import { EMPTY_TEMPORARY_TABS } from '../../../domain/workspaces/snapshot-lookups'
import { useAgentTitle } from '../../features/agents/agent-names'
import { closeBrowserTab, openBrowserTabs } from '../../features/browser/tabs/browser-tabs'
import { frontBrowserTabId } from '../../features/browser/tabs/front-browser-tab'
import { mayClosePages, nameOfPage } from '../../features/browser/tabs/may-close-pages'
import { bringBrowserTabInFront } from '../../features/browser/tabs/open-browser-view'
import { closeSessionTabWithConfirm } from '../../features/workspaces/close-terminals'
import { openTabMenu } from '../../features/workspaces/tab-menu'
import { AgentKindIcon } from '../../kit/agents/agent-kind-icon'
import { AgentStatusIndicator } from '../../kit/agents/agent-status-indicator'
import { AppKindIcon } from '../../kit/agents/app-kind-icon'
import { useTranslator } from '../../kit/localization/use-translator'
import { classNames } from '../../kit/look/class-names'
import { EndText } from '../../kit/look/end-text'
import { selectTemporaryTab } from '../../model/selection/select-terminals'
import type { ShellState } from '../../model/state/shell-state'
import { useShell } from '../../model/state/shell-store'
import { rail } from './rail-store'
import { RowClose } from './row-close'
import './temporary-tabs.css'

/** The machine's tabs that belong to no workspace, browser pages among them. */
export function TemporaryTabs() {
  const { t } = useTranslator()
  // The shared constant keeps the result the same reference while there is no snapshot. A fresh
  // array from the selector would look like a change at each update of the store.
  const tabs = useShell(({ snapshot }) => snapshot?.temporaryTabs ?? EMPTY_TEMPORARY_TABS)
  // unownedPages filters into a new array at each call, so useShallow compares the elements and
  // hands back the previous array while they are the same.
  const pages = useShell(useShallow(unownedPages))
  // Stands below the hooks, which must run in the same order at each render, whether the group is
  // shown or not.
  if (tabs.length + pages.length === 0) return null

  return (
    <div className="temporary-terminal-group">
      <div className="rail-section-heading temporary-terminal-heading">
        <SquareTerminal />
        <span>{t('app.sidebar.temporaryTabs')}</span>
      </div>
      {pages.map(tab => (
        <TemporaryPage key={tab.id} tab={tab} />
      ))}
      {tabs.map(tab => (
        <TemporaryTab key={tab.id} tab={tab} />
      ))}
    </div>
  )
}

function unownedPages(state: ShellState): BrowserTabView[] {
  return openBrowserTabs(state).filter(({ workspaceId }) => workspaceId === null)
}

function TemporaryPage({ tab }: { tab: BrowserTabView }) {
  const { t } = useTranslator()
  const isSelected = useShell(state => frontBrowserTabId(state) === tab.id)

  return (
    <div className={classNames('row session-row temporary-session-row', { 'is-active': isSelected })}>
      <button type="button" className="session-select" onClick={() => bringBrowserTabInFront(tab.id)}>
        <span className="temporary-tab-icon">
          <Globe />
        </span>
        <span className="session-label">
          <EndText>{nameOfPage(tab)}</EndText>
        </span>
      </button>
      <RowClose
        className="session-close"
        label={t('app.sidebar.closeTemporaryBrowser')}
        onClose={async () => {
          // The page closes only once mayClosePages has resolved to true, so a refusal leaves the
          // row and its page as they are.
          if (await mayClosePages([tab.id])) closeBrowserTab(tab.id)
        }}
      />
    </div>
  )
}

function TemporaryTab({ tab }: { tab: SessionTab }) {
  const { t } = useTranslator()
  // selectedSessionTabId can still name this tab while a browser page is in front. Without the
  // second test, the rows of the page and of the tab could both be highlighted.
  const isSelected = useShell(
    state => state.selectedSessionTabId === tab.id && frontBrowserTabId(state) === null,
  )
  // The first pane with a present agent speaks for the whole tab: icon, title, status and
  // staleness. With agents in the second and third of three panes, the row shows the second pane's
  // agent, and the small number still says 3. With none, the row falls back on the tab's own app
  // kind and name.
  const agent = tab.panes.find(pane => pane.agent && isAgentPresent(pane.agent.state))?.agent
  const agentLabel = useAgentTitle(agent)
  // A tab without an agent is never stale. The time is the rail's shared one, so the answer is
  // worked out again when that moves, and not only when the tab changes.
  const isStale = rail.use(({ now }) => (agent ? isStaleIdleAgent(agent, now) : false))
  // A custom name wins over the agent's title, and the tab's own name counts only without an
  // agent. An agent that has no title therefore leaves the label empty, even if the tab has a
  // name. The next line then fills in a general word, while the empty label itself still marks the
  // text as 'is-untitled'.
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
        label={t('app.sidebar.close', { name: shownLabel })}
        onClose={() => closeSessionTabWithConfirm(tab.id)}
      />
    </div>
  )
}
