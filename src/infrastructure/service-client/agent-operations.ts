/*
 * Turns calls about agents into requests on one service connection. Each request is an object
 * whose single key names the operation, and it goes out through `read`, `change` or `perform`. The
 * first two also take the name of the reply they expect, and `perform` takes none. The returned
 * object keeps nothing between calls.
 */
import type { AgentHistoryScope } from '../../domain/agents/agent-history'
import type { AgentIntegrationProvider, AgentIntegrationSkill } from '../../domain/agents/agent-integration'
import type { AgentSettings } from '../../domain/agents/agent-settings'
import type { ServiceConnection } from './service-connection'
import { NEW_TERMINAL_SIZE } from './workspace-operations'

export function agentOperations(service: ServiceConnection) {
  return {
    /** The workspace id is empty for the scope "temporary", the path for all scopes but "worktree". */
    async listAgentHistory(
      workspaceId: string,
      limit: number,
      scope: AgentHistoryScope,
      worktreePath: string,
    ) {
      const listAgentHistory = { workspaceId, limit, scope, worktreePath }
      const { entries, hasMore } = await service.read({ listAgentHistory }, 'agentHistoryListing')
      // Holds the limit even if the reply brings more: of 25 entries at a limit of 20, the first
      // 20 are given. `hasMore` is passed on as the service sent it.
      return { entries: entries.slice(0, limit), hasMore }
    },
    // The caller gives no size for the terminal, so the shared size for new ones is sent along.
    resumeAgentSession: (
      sourceWorkspaceId: string,
      targetWorkspaceId: string,
      provider: string,
      sessionId: string,
      workingDirectory: string,
      command: string,
    ) =>
      service.change(
        {
          resumeAgentSession: {
            sourceWorkspaceId,
            targetWorkspaceId,
            provider,
            sessionId,
            workingDirectory,
            command,
            ...NEW_TERMINAL_SIZE,
          },
        },
        'sessionTab',
      ),
    unlinkAgentSession: (workspaceId: string, provider: string, sessionId: string) =>
      service.perform({ unlinkAgentSession: { workspaceId, provider, sessionId } }),
    deleteAgentHistory: (
      workspaceId: string,
      provider: string,
      sessionId: string,
      workingDirectory: string,
    ) => service.perform({ deleteAgentHistory: { workspaceId, provider, sessionId, workingDirectory } }),
    markAgentSeen: (paneId: string) => service.perform({ markAgentSeen: { paneId } }),

    /** Fails with the service's reason when the machine cannot run the command. */
    validateAgentCommand: (provider: string, command: string) =>
      service.perform({ validateAgentCommand: { provider, command } }),
    async codexSupportsNoDaemon(command: string): Promise<boolean> {
      // Without this capability the service is not asked at all, and the answer is the same as for
      // a command that lacks the support.
      if (!service.capabilities.has('codex-no-daemon-check-v1')) return false
      return (await service.read({ checkCodexNoDaemon: { command } }, 'codexNoDaemonSupport')).supported
    },

    getAgentSettings: () => service.read({ getAgentSettings: {} }, 'agentSettings'),
    // The version is taken out of the settings and sent as `expectedVersion`. `labelModes` stands
    // behind the spread, so the empty one wins over any that the settings may still carry.
    replaceAgentSettings: ({ version, ...settings }: AgentSettings) =>
      // Label modes have no use any more. Services and other clients still keep the field.
      service.change(
        { replaceAgentSettings: { ...settings, expectedVersion: version, labelModes: {} } },
        'agentSettings',
      ),

    getAgentIntegrationStatus: (provider: AgentIntegrationProvider) =>
      service.read({ getAgentIntegrationStatus: { provider } }, 'agentIntegrationStatus'),
    setAgentIntegrationSkill: (
      provider: AgentIntegrationProvider,
      skill: AgentIntegrationSkill,
      installed: boolean,
    ) =>
      service.change({ setAgentIntegrationSkill: { provider, skill, installed } }, 'agentIntegrationStatus'),
  }
}
