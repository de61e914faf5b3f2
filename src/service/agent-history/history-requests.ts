/*
 * Builds the handlers that list, resume, unlink and delete recorded agent conversations. Resuming
 * and deleting validate the provider and session id at once, then queue under the conversation's
 * key, so that the checks for a running or open conversation share one turn with the action they
 * protect. Resuming ends with the tab in the target workspace and that workspace as owner.
 * Unlinking and deleting take the ownership away.
 */
import { withoutCodexNoDaemon } from '../../domain/agents/codex-daemon'
import {
  isAgentSessionId,
  launchAgentForProvider,
  launchAgentKind,
  resumeCommand,
} from '../../domain/agents/launch-agents'
import { InTurnByKey } from '../../domain/in-turn'
import type { AgentPrograms } from '../agent-commands/agent-programs'
import type { Agents } from '../agents/agents'
import { cleanPath } from '../files/clean-path'
import { invalidArgument } from '../requests/failure'
import type { RequestHandlers } from '../requests/requests'
import type { Pane } from '../terminals/pane'
import type { Terminals } from '../terminals/terminals'
import type { Layout } from '../workspaces/layout'
import type { TabLayout } from '../workspaces/layout-record'
import { newTab } from '../workspaces/new-tab'
import { shownTab } from '../workspaces/shown-records'
import { conversationKey } from './conversation'
import type { ConversationOwners } from './conversation-owners'
import type { Conversations } from './conversations'
import { listHistory } from './list-history'

export function historyRequests(
  layout: Layout,
  terminals: Terminals,
  agents: Agents,
  conversations: Conversations,
  owners: ConversationOwners,
  programs: AgentPrograms,
) {
  // Two clients must not both start a conversation, nor one start what the other is deleting.
  const turns = new InTurnByKey()
  // Session ids that differ only in case share one queue.
  const inTurn = <Result>(key: string, task: () => Promise<Result>) => turns.run(key.toLowerCase(), task)

  // Replaces the record with a changed copy at the end of the list. The filter compares by
  // identity, so `tab` must be the very object held in the layout, and callers must go on with the
  // returned record.
  const moveTab = (tab: TabLayout, workspaceId: string) => {
    if (tab.workspaceId === workspaceId) return tab
    const moved = { ...tab, workspaceId }
    layout.change({ tabs: [...layout.record.tabs.filter(other => other !== tab), moved] })
    return moved
  }

  const requireEnded = (kind: string, sessionId: string) => {
    if (agents.paneRunning(kind, sessionId))
      throw invalidArgument('The conversation is still running. End it first.')
  }

  const requireClosed = async (kind: string, sessionId: string) => {
    if (await agents.isOpenAnywhere(kind, sessionId))
      throw invalidArgument(
        'The conversation is still open in another terminal or program. End it there first.',
      )
  }

  return {
    listAgentHistory: async wanted => ({
      agentHistoryListing: await listHistory(wanted, layout, agents, conversations, owners),
    }),

    resumeAgentSession({ targetWorkspaceId, provider, sessionId, workingDirectory, rows, columns, command }) {
      const { agent, kind, key } = requireConversation(provider, sessionId)
      if (command.trim() === '') throw invalidArgument('A command must not be empty.')
      const start = async (): Promise<Pane> => {
        // A codex session that its daemon holds can be joined, so being open does not stop it from
        // being resumed there.
        const joinsDaemon = kind === 'codex' && (await agents.isOpenInCodexDaemon(sessionId))
        if (!joinsDaemon) await requireClosed(kind, sessionId)
        // Comes before the terminal is started, so a rejection leaves no pane or tab behind.
        await programs.require(command)
        const line = resumeCommand(joinsDaemon ? withoutCodexNoDaemon(command) : command, agent, sessionId)
        const pane = await terminals.start(cleanPath(workingDirectory), rows, columns, pane => {
          layout.addTab(newTab(layout.workspace(targetWorkspaceId).id, pane), pane)
          return pane
        })
        // The pane is tied to the conversation before the typed line can start the agent.
        agents.expect(pane, kind, sessionId)
        await terminals.input(pane, Buffer.from(`${line}\n`))
        return pane
      }
      return inTurn(key, async () => {
        layout.workspace(targetWorkspaceId)
        // A conversation that already runs is not started again: if it runs in workspace A and is
        // resumed for B, `start` is skipped, its tab moves to B and B becomes the owner.
        const pane = agents.paneRunning(kind, sessionId) ?? (await start())
        const tab = moveTab(layout.tabWith(pane.id), targetWorkspaceId)
        owners.give(key, targetWorkspaceId)
        return { sessionTab: shownTab(layout, tab) }
      })
    },

    unlinkAgentSession({ workspaceId, provider, sessionId }) {
      const { kind, key } = requireConversation(provider, sessionId)
      layout.workspace(workspaceId)
      requireEnded(kind, sessionId)
      // Unlinking from a workspace that is not the owner succeeds without touching the real
      // owner's claim.
      if (owners.of(key) === workspaceId) owners.release(key)
    },

    deleteAgentHistory({ provider, sessionId }) {
      const { kind, key } = requireConversation(provider, sessionId)
      return inTurn(key, async () => {
        requireEnded(kind, sessionId)
        await requireClosed(kind, sessionId)
        await conversations.delete(kind, sessionId)
        // Comes last, so a conversation whose deletion failed keeps its owner.
        owners.forget(key)
      })
    },
  } satisfies Partial<RequestHandlers>
}

/** The id becomes a word of a command. */
function requireConversation(provider: string, sessionId: string) {
  const agent = launchAgentForProvider(provider)
  if (!agent) throw invalidArgument(`The provider keeps no conversations: ${provider}`)
  if (!isAgentSessionId(provider, sessionId))
    throw invalidArgument(`The session id is malformed: ${sessionId}`)
  const kind = launchAgentKind(agent)
  // The key is built from the launch kind, not from the provider name in the request, as the
  // listing does for running agents.
  return { agent, kind, key: conversationKey(kind, sessionId) }
}
