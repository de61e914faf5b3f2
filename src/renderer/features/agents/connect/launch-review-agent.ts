/*
 * Turns a wanted agent or a past conversation into a running agent in a terminal pane and answers
 * with the ids of both. The exported function settles the workspace, the kind and the command,
 * then the inner one opens or resumes a tab and polls snapshots until the agent shows up. Guards
 * are taken before the waits and asked after them, so a start doesn't carry on once the user has
 * gone elsewhere. Failures reach the caller as errors with a readable message.
 */
import type { AgentHistoryEntry } from '../../../../domain/agents/agent-history'
import {
  type LaunchAgent,
  launchAgentForProvider,
  launchAgentKind,
} from '../../../../domain/agents/launch-agents'
import type { Workspace } from '../../../../domain/workspaces/snapshot'
import { findTabInSnapshot, findWorkspaceInSnapshot } from '../../../../domain/workspaces/snapshot-lookups'
import { t } from '../../../../locales/i18n'
import { typeIntoPane } from '../../../model/leases/tab-control'
import { shell } from '../../../model/state/shell-store'
import { refreshSnapshot } from '../../../model/state/snapshot'
import { refusalWhenLeft, stillShown } from '../../../model/state/still-shown'
import { commandOf } from '../launch/start-agent'

/**
 * With 250 ms between looks, 30,000 ms allow at most about 120 looks, and fewer when the refreshes
 * themselves take time.
 */
const LONGEST_START_MS = 30_000
const LOOK_EVERY_MS = 250

/** An agent at work in a terminal pane. */
export interface PaneAgent {
  paneId: string
  agentId: string
}

/** Starts an agent for a page of a workspace, or takes up one of its conversations, and waits until it is there. */
export async function launchAgentForBrowser(
  workspaceId: string | null,
  wanted: LaunchAgent | AgentHistoryEntry,
): Promise<PaneAgent> {
  const workspace = findWorkspaceInSnapshot(shell.getState().snapshot, workspaceId)
  if (!workspace) throw new Error('Browser workspace is unavailable.')
  const entry = typeof wanted === 'string' ? undefined : wanted
  const agent = typeof wanted === 'string' ? wanted : launchAgentForProvider(wanted.provider)
  if (!agent) throw new Error('This agent cannot be resumed.')
  // Has to be taken before the command is awaited, because that wait is long enough for the user
  // to leave.
  const refuseWhenLeft = refusalWhenLeft()
  const command = await commandOf(agent)
  if (command === null) throw new Error('Codex launch canceled.')
  refuseWhenLeft()
  return launchReviewAgent(workspace, launchAgentKind(agent), command, entry)
}

/** Its terminal stays, whatever happens. */
async function launchReviewAgent(
  { id: workspaceId, rootPath }: Workspace,
  kind: string,
  command: string,
  entry: AgentHistoryEntry | undefined,
): Promise<PaneAgent> {
  const isOnSameMachine = stillShown('machine')
  const refuseWhenLeft = refusalWhenLeft()
  // Kept as the reference for the loop: a later snapshot with another `serviceId` doesn't describe
  // the tab created here.
  const { serviceId } = await refreshSnapshot()
  const tab = entry
    ? await quilfen.resumeAgentSession(
        workspaceId,
        workspaceId,
        entry.provider,
        entry.sessionId,
        entry.worktreePath,
        command,
      )
    : await quilfen.createSessionTab(workspaceId, rootPath)
  refuseWhenLeft()
  const [pane] = tab.panes
  if (!pane) throw new Error(t('browser.agentDialog.errors.terminalNotCreated'))
  // A resumed conversation got its command with the request. A new tab is a bare terminal, so the
  // command is typed, and the newline makes it run.
  if (!entry) await typeIntoPane(tab.id, pane.id, `${command}\n`)

  for (const end = Date.now() + LONGEST_START_MS; Date.now() < end; ) {
    const snapshot = await refreshSnapshot().catch(failure => {
      // Between two machines there is none.
      if (isOnSameMachine()) throw failure
    })
    // Also catches the swallowed refresh failure above, which leaves `snapshot` undefined after a
    // change of machine.
    if (!isOnSameMachine() || snapshot?.serviceId !== serviceId) {
      throw new Error(t('browser.agentDialog.errors.machineChanged'))
    }
    // A pane that the snapshot doesn't list yet gives undefined, which passes both checks below
    // and leads to another look.
    const started = findTabInSnapshot(snapshot, tab.id)?.tab.panes.find(({ id }) => id === pane.id)
    if (started?.exited || started?.agent?.state === 'EXITED') {
      throw new Error(t('browser.agentDialog.errors.exited'))
    }
    // The kind has to match too, so another agent found in the pane doesn't count as the one that
    // was asked for.
    if (started?.agent?.kind === kind) return { paneId: pane.id, agentId: started.agent.id }
    await new Promise(resolve => setTimeout(resolve, LOOK_EVERY_MS))
  }
  throw new Error(t('browser.agentDialog.errors.stillStarting'))
}
