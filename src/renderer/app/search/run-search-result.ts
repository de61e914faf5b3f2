/*
 * Carries out the action behind a chosen search result by handing it to the feature that owns it.
 * One switch on the action's type picks the way, and the cases that need more than a single call
 * go through the helpers below it. Those helpers read the shell state when the result is chosen,
 * not when it was listed, so a tab or machine may have changed in between.
 */
import { findWorkspaceInSnapshot } from '../../../domain/workspaces/snapshot-lookups'
import { t } from '../../../locales/i18n'
import { resumeAgentInWorkspace, startAgentInNewTab } from '../../features/agents/launch/start-agent'
import { agentManagement } from '../../features/agents/management/agent-management'
import { openWebAddress } from '../../features/browser/open-web-address'
import { openChosenDocument } from '../../features/documents/open-document'
import { connectToSavedMachine } from '../../features/machines/connect-machine'
import type { SearchAction } from '../../features/search/search-entry'
import { keepUnaskedQuestion } from '../../features/search/search-slot'
import { openSettings } from '../../features/settings/settings-store'
import { revealPane, selectWorkspace } from '../../model/selection/select-terminals'
import { machineId } from '../../model/state/selectors'
import { shell } from '../../model/state/shell-store'
import { openTarget } from '../../model/targets/open-target'
import { showErrorToast, showToast } from '../../model/toasts/show-toast'
import { runAppCommand } from '../commands/dispatch-app-commands'

/** Does what a result of the search stands for. Whatever fails is shown. */
export function runSearchResult(action: SearchAction): unknown {
  switch (action.type) {
    case 'focus-agent':
    case 'focus-tab':
      return showSession(action)
    case 'history':
      return resume(action.entry)
    case 'file':
      return openChosenDocument(action.path, { workspaceId: action.workspaceId })
    case 'command':
      return runAppCommand(action.command)
    case 'settings':
      return openSettings({ tab: action.tab, settingId: action.settingId })
    case 'agents':
      return agentManagement.open(action.tab)
    case 'web':
      // The function returns `unknown`, which does not tell a caller that there is a promise to
      // wait for, so the rejection becomes a toast here.
      return openWebAddress(action.url).catch(failure =>
        showErrorToast(t('app.errors.openRequestedItem'), failure),
      )
    case 'ask':
      return ask(action)
    case 'server':
      return connectUnlessShown(action.id)
  }
}

async function ask({ agent, prompt }: Extract<SearchAction, { type: 'ask' }>): Promise<void> {
  // Without an agent the settings page opens instead, and the code still runs on to the last line,
  // which keeps the prompt.
  if (!agent) openTarget({ settingsPage: 'agents.resume' })
  const isAsked = agent !== null && (await startAgentInNewTab(agent, prompt))
  // Reached with false both when there was no agent and when the start answered false, so the
  // typed text is not lost in either case.
  if (!isAsked) keepUnaskedQuestion(prompt)
}

type SessionAction = Extract<SearchAction, { type: 'focus-agent' | 'focus-tab' }>

function showSession(action: SessionAction): void {
  const workspace = findWorkspaceInSnapshot(shell.getState().snapshot, action.workspaceId)
  // A workspace or tab that is gone by now yields an empty list, which leads to the toast below
  // instead of an exception.
  const panes = workspace?.sessionTabs.find(({ id }) => id === action.tabId)?.panes ?? []
  // A tab stands for its first pane, but an agent must match its very pane: if that pane is closed
  // while its tab is still open, the session counts as closed.
  const pane = action.type === 'focus-tab' ? panes[0] : panes.find(({ id }) => id === action.paneId)
  if (pane) revealPane(pane.id)
  else {
    const [title, detail] = [t('app.search.sessionClosed'), t('app.search.sessionClosedDetail')]
    showToast({ tone: 'warning', title, detail })
  }
}

async function resume(entry: Extract<SearchAction, { type: 'history' }>['entry']): Promise<void> {
  // A conversation is taken up from a workspace, and the temporary tabs are none.
  if (!shell.getState().selectedWorkspaceId) selectWorkspace(entry.workspaceId)
  // A failure has been shown already.
  await resumeAgentInWorkspace(entry, entry.workspaceId).catch(() => {})
}

function connectUnlessShown(id: string): void {
  const state = shell.getState()
  // Being shown is not enough: if machine `a` is shown but `reconnecting`, choosing `a` connects
  // again. Only `a` shown and `connected` does nothing.
  if (state.connectionState !== 'connected' || machineId(state) !== id) void connectToSavedMachine(id)
}
