/*
 * Starts agents in new tabs and resumes past conversations. Both paths first work out the agent's
 * command, which may put a question to the user, and both run inside `holdTyping`. A new start
 * opens a tab and types the command line into it, while resuming leaves making the tab to the
 * machine and then adds it to the snapshot. As the user can switch machines during any wait, the
 * checks for that are created before the first one and consulted after it.
 */
import type { AgentHistoryEntry } from '../../../../domain/agents/agent-history'
import { agentCommandOn } from '../../../../domain/agents/agent-settings-projection'
import { type LaunchAgent, launchAgentForProvider } from '../../../../domain/agents/launch-agents'
import { launchCommand } from '../../../../domain/agents/launch-command'
import { shownErrorMessage } from '../../../../domain/error-message'
import { upsertSessionTab } from '../../../../domain/workspaces/snapshot-edits'
import { t } from '../../../../locales/i18n'
import { typeIntoPane } from '../../../model/leases/tab-control'
import { shownAgentSettings } from '../../../model/preferences/page-preferences'
import { dropTypedOn, holdTyping } from '../../../model/selection/hold-typing'
import { watchPresses } from '../../../model/selection/leaf-keyboard'
import { revealPane } from '../../../model/selection/select-terminals'
import { selectedWorkspace } from '../../../model/state/selectors'
import { shell } from '../../../model/state/shell-store'
import { applySnapshotChange } from '../../../model/state/snapshot'
import { refusalWhenLeft, stillShown } from '../../../model/state/still-shown'
import { showToast } from '../../../model/toasts/show-toast'
import { openSessionTab, reportTabFailure } from '../../workspaces/new-terminal-tab'
import { invalidateAgentHistory } from '../history/agent-history'
import { agentManagement } from '../management/agent-management'
import { resolveCodexLaunchCommand } from './codex-launch-command'

/**
 * Starts an agent in a new tab of the selected workspace, with a first question if there is one. False when that has not
 * come about. Failures are shown.
 */
export function startAgentInNewTab(agent: LaunchAgent, prompt = ''): Promise<boolean> {
  return holdTyping(() => start(agent, prompt))
}

async function start(agent: LaunchAgent, prompt: string): Promise<boolean> {
  const workspace = selectedWorkspace(shell.getState())
  if (!workspace) return false
  const isOnSameMachine = stillShown('machine')
  try {
    const command = await commandOf(agent)
    // Evaluated from left to right: a cancelled start (null) or a switched machine ends the chain
    // before a tab is opened.
    const tab = command !== null && isOnSameMachine() && (await openSessionTab(workspace))
    // Checked again because opening the tab was another wait. A tab may exist by now, but nothing
    // is typed into it.
    if (!tab || !isOnSameMachine()) return false
    // The closing newline makes the shell run the line; without it the command would just stand at
    // the prompt.
    await typeIntoPane(tab.id, tab.panes[0]!.id, `${launchCommand(command, prompt, agent)}\n`)
    return true
  } catch (failure) {
    await reportTabFailure(t('app.errors.startAgent'), failure, workspace)
    return false
  }
}

/** Goes on with a conversation and shows its tab, whose id it answers. What the machine refuses is shown and thrown. */
export function resumeAgentInWorkspace(entry: AgentHistoryEntry, targetWorkspaceId: string): Promise<string> {
  return holdTyping(() => resume(entry, targetWorkspaceId))
}

async function resume(
  { provider, sessionId, worktreePath }: AgentHistoryEntry,
  targetWorkspaceId: string,
): Promise<string> {
  const sourceWorkspaceId = selectedWorkspace(shell.getState())?.id
  if (!sourceWorkspaceId) throw new Error(t('app.agents.selectWorkspaceToResume'))
  const agent = launchAgentForProvider(provider)
  if (!agent) throw new Error('This agent cannot be resumed.')
  // Taken before the first wait, so that it covers the whole time until the pane could be
  // revealed.
  const isAwaited = watchPresses()
  const isOnSameMachine = stillShown('machine')
  const refuseWhenLeft = refusalWhenLeft()
  // Shared by the two steps that can fail at the machine. It rethrows, so its type is `never` and
  // the results of the `catch` calls keep their own types.
  const reportAndThrow = (failure: unknown): never => {
    dropTypedOn()
    showToast({
      tone: 'error',
      title: t('app.agents.failedToStart'),
      detail: shownErrorMessage(failure),
      action: { label: t('app.agents.fixResumeCommand'), run: () => agentManagement.open('resume') },
    })
    throw failure
  }
  const command = await commandOf(agent).catch(reportAndThrow)
  // Calling the start off rejects as well, but without a toast, since it does not pass through
  // `reportAndThrow`.
  if (command === null) throw new Error('Codex launch canceled.')
  // The last check before the machine is asked to act.
  refuseWhenLeft()

  const tab = await quilfen
    .resumeAgentSession(sourceWorkspaceId, targetWorkspaceId, provider, sessionId, worktreePath, command)
    .catch(reportAndThrow)
  // Both listings may be outdated, as the conversation can move from one workspace to the other.
  // This happens even if another machine is shown by now.
  invalidateAgentHistory(sourceWorkspaceId)
  invalidateAgentHistory(targetWorkspaceId)
  if (isOnSameMachine()) {
    applySnapshotChange(snapshot => upsertSessionTab(snapshot, tab))
    // Prefers the pane that runs this very session and falls back to the first one when no pane
    // names it.
    const pane = tab.panes.find(pane => pane.agent?.sessionId === sessionId) ?? tab.panes[0]!
    if (isAwaited()) revealPane(pane.id)
  }
  return tab.id
}

/** What starts the agent. Null when the user has called the start off. */
export async function commandOf(agent: LaunchAgent): Promise<string | null> {
  // Awaited for Codex too, although its command comes from elsewhere: if the settings cannot be
  // had, the start fails before any question is asked.
  const settings = await shownAgentSettings()
  return agent === 'codex' ? resolveCodexLaunchCommand() : agentCommandOn(settings, agent)
}
