/*
 * Renders the toolbar button for the agent of a browser tab in one of three states. Without a
 * connected pane it offers to connect one; with a pane it names the agent; while the agent is
 * paused it offers to hand the page back. The pane comes from the tab's record, the agent's kind
 * from the shell snapshot, and the pause from the page's status store.
 */
import { Bot } from 'lucide-react'
import { useStore } from 'zustand'
import { agentDisplayName } from '../../../../domain/agents/agent-catalog'
import { type BrowserTabView, connectedAgentPane } from '../../../../domain/browser/browser-tab'
import { findPaneInSnapshot } from '../../../../domain/workspaces/snapshot-lookups'
import { AgentKindIcon } from '../../../kit/agents/agent-kind-icon'
import { useTranslator } from '../../../kit/localization/use-translator'
import { classNames } from '../../../kit/look/class-names'
import { useShell } from '../../../model/state/shell-store'
import type { TabPage } from '../pane/tab-page'
import { browserAgentDialog } from './browser-agent-dialog-slot'
import './agent-chips.css'

/** Tells which agent works with the page, and lets the user choose it or give the page back to it. */
export function AgentChip({ tab, page }: { tab: BrowserTabView; page: TabPage }) {
  const { t } = useTranslator()
  const isPaused = useStore(page.status, status => status.isAgentPaused)
  const paneId = connectedAgentPane(tab)
  // The selector gives just the kind, so other changes of the snapshot do not render the chip
  // again. It is undefined when the snapshot has no such pane or the pane has no agent, and the
  // chip then falls back to the generic icon and label.
  const kind = useShell(({ snapshot }) =>
    paneId ? findPaneInSnapshot(snapshot, paneId)?.pane.agent?.kind : undefined,
  )
  const choose = () => browserAgentDialog.open(tab.id)
  const chip = { type: 'button', 'data-guide': 'browser-agent' } as const

  if (paneId === null) {
    return (
      <button
        {...chip}
        className="browser-agent is-disconnected is-foldable"
        title={t('browser.toolbar.connectAgent')}
        onClick={choose}
      >
        <Bot />
        <span>{t('browser.toolbar.connectAgent')}</span>
      </button>
    )
  }
  // A click means two things here: handing the page back while the agent is paused, otherwise
  // opening the dialog to choose an agent.
  return (
    <button
      {...chip}
      className={classNames('browser-agent', {
        'is-paused': isPaused,
        'is-connected': !isPaused,
        'is-foldable': !isPaused,
      })}
      title={t(isPaused ? 'browser.toolbar.agentPausedTitle' : 'browser.toolbar.agentConnectedTitle')}
      onClick={isPaused ? () => page.handBackToAgent() : choose}
    >
      {kind ? <AgentKindIcon kind={kind} compact /> : <Bot />}
      <span>
        {isPaused
          ? t('browser.toolbar.handBackToAgent')
          : (kind && agentDisplayName(kind)) || t('browser.toolbar.agent')}
      </span>
    </button>
  )
}
