/*
 * Builds the handlers that answer requests about agents: their settings, integrations,
 * conversation history, usage and notifications. Values sent with a request arrive unchecked, so
 * handlers run them through the validators and then call the client of the asker's connection. A
 * refused value throws, and the client call it was meant for is not made. Two handlers look the
 * connection up with find and can answer without one, and installing the service uses no
 * connection at all.
 */
import { launchAgentForProvider } from '../../domain/agents/launch-agents'
import type { agentChannels } from '../../domain/channels/agent-channels'
import { USAGE_RANGE_DAYS } from '../../domain/usage/usage-records'
import { isWholeNumber } from '../../domain/whole-number'
import type { Asker, RequestHandlers } from '../hub/answer-requests'
import {
  requireAbsolutePath,
  requireAgentIntegrationProvider,
  requireAgentIntegrationSkill,
  requireAgentSessionId,
  requireId,
  requireOneOf,
  requireText,
} from '../hub/validators'
import type { SharedConnections } from '../machines/shared-connections'
import { agentServiceStatus, installAgentService } from './agent-service'
import { requireAgentSettings, requireCommand } from './agent-settings'
import { installAllSkills } from './install-all-skills'

const INVALID_COMMAND = 'Invalid agent command.'
const MOST_CONVERSATIONS = 500
const LONGEST_NOTIFICATION_ID = 200

export function agentRequests(connections: SharedConnections): RequestHandlers<typeof agentChannels> {
  // Looked up for each request instead of once, so nothing here holds on to a client between
  // requests.
  const clientOf = (from: Asker) => connections.require(from).client

  return {
    getAgentSettings: from => clientOf(from).getAgentSettings(),
    setAgentSettings: (from, settings) => clientOf(from).replaceAgentSettings(requireAgentSettings(settings)),
    validateAgentCommand: (from, provider, command) => {
      if (typeof provider !== 'string' || !launchAgentForProvider(provider)) throw new Error(INVALID_COMMAND)
      return clientOf(from).validateAgentCommand(provider, requireCommand(command, INVALID_COMMAND))
    },
    codexSupportsNoDaemon: (from, command) =>
      clientOf(from).codexSupportsNoDaemon(requireCommand(command, INVALID_COMMAND)),
    markAgentSeen: (from, paneId) => clientOf(from).markAgentSeen(requireId(paneId, 'paneId')),

    // An asker without a connection is no error here: agentServiceStatus then gets undefined and
    // inspects the service on this computer.
    getAgentServiceInstallationStatus: from => agentServiceStatus(connections.find(from)?.client),
    // Ignores who asks, because the installation concerns this computer and not the machine of a
    // connection.
    installAgentService: () => installAgentService(),
    getAgentIntegrationStatus: (from, provider) =>
      clientOf(from).getAgentIntegrationStatus(requireAgentIntegrationProvider(provider)),
    // Installing and removing are the same client call and differ only in the last argument, so
    // both need the same checks.
    installAgentIntegration: (from, provider, skill) =>
      clientOf(from).setAgentIntegrationSkill(
        requireAgentIntegrationProvider(provider),
        requireAgentIntegrationSkill(skill),
        true,
      ),
    removeAgentIntegration: (from, provider, skill) =>
      clientOf(from).setAgentIntegrationSkill(
        requireAgentIntegrationProvider(provider),
        requireAgentIntegrationSkill(skill),
        false,
      ),
    installAllAgentIntegrations: from => installAllSkills(clientOf(from)),

    listAgentHistory: (from, workspaceId, limit, scope, worktreePath) => {
      // Comes before the scope is looked at, so a bad limit is refused for temporary conversations
      // too.
      if (!isWholeNumber(limit, 1, MOST_CONVERSATIONS)) throw new Error('Invalid history limit.')
      // Temporary conversations are asked for without a workspace or worktree. Whatever the caller
      // sent for those two is dropped unchecked, which is why this return stands before requireId.
      if (scope === 'temporary') return clientOf(from).listAgentHistory('', limit, scope, '')
      const wanted = requireOneOf(
        scope,
        ['workspace', 'repository', 'worktree'] as const,
        'Invalid history scope.',
      )
      const workspace = requireId(workspaceId, 'workspaceId')
      // Only the worktree scope needs a path. For 'workspace' and 'repository' a path that was
      // sent is ignored, not refused.
      const worktree = wanted === 'worktree' ? requireAbsolutePath(worktreePath) : ''
      return clientOf(from).listAgentHistory(workspace, limit, wanted, worktree)
    },
    resumeAgentSession: (
      from,
      sourceWorkspaceId,
      targetWorkspaceId,
      provider,
      sessionId,
      workingDirectory,
      command,
    ) => {
      // The provider is checked first because requireAgentSessionId takes it along with the
      // session id.
      const agent = requireProvider(provider)
      const launchCommand = requireCommand(command, INVALID_COMMAND)
      return clientOf(from).resumeAgentSession(
        requireId(sourceWorkspaceId, 'sourceWorkspaceId'),
        requireId(targetWorkspaceId, 'targetWorkspaceId'),
        agent,
        requireAgentSessionId(agent, sessionId),
        requireAbsolutePath(workingDirectory),
        launchCommand,
      )
    },
    unlinkAgentSession: (from, workspaceId, provider, sessionId) => {
      const agent = requireProvider(provider)
      return clientOf(from).unlinkAgentSession(
        requireId(workspaceId, 'workspaceId'),
        agent,
        requireAgentSessionId(agent, sessionId),
      )
    },
    deleteAgentHistory: (from, workspaceId, provider, sessionId, workingDirectory) => {
      const agent = requireProvider(provider)
      return clientOf(from).deleteAgentHistory(
        requireId(workspaceId, 'workspaceId'),
        agent,
        requireAgentSessionId(agent, sessionId),
        requireAbsolutePath(workingDirectory),
      )
    },

    getUsageSnapshot: async (from, rangeDays, refresh) => {
      const days = requireOneOf(rangeDays, USAGE_RANGE_DAYS, 'Invalid usage range.')
      // A refresh mode of null or undefined counts as 'cached'. An empty string is neither, so it
      // reaches requireOneOf as it is and matches no mode.
      const mode = requireOneOf(
        refresh ?? 'cached',
        ['cached', 'limits', 'full'] as const,
        'Invalid refresh mode.',
      )
      // Without a connection the answer is null, so callers must expect it. The range and the mode
      // have been checked by then and are refused even when nothing is connected.
      const connection = connections.find(from)
      return connection ? connection.client.getUsageSnapshot(days, mode) : null
    },
    listNotifications: from => clientOf(from).listNotifications(),
    markNotificationsSeen: (from, ids) => {
      const refusal = 'Invalid notification ids.'
      // The whole list is checked before the client is called, so one bad id among many means that
      // none is marked. An empty list is passed on.
      if (!Array.isArray(ids)) throw new Error(refusal)
      // Services name them as they like.
      return clientOf(from).markNotificationsSeen(
        ids.map(id => requireText(id, 1, LONGEST_NOTIFICATION_ID, refusal)),
      )
    },
  }
}

/** A provider whose conversations some agent can take up again. */
function requireProvider(value: unknown): string {
  // The type test comes first so that the lookup gets only strings. The value is returned as it
  // came, without trimming.
  if (typeof value !== 'string' || !launchAgentForProvider(value)) throw new Error('Invalid agent provider.')
  return value
}
