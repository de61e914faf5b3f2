/*
 * Describes the requests about agents, their settings, services, integrations, history, usage and
 * notifications as plain data. Nothing is sent from here: `request` returns only an object with
 * the channel's name, and the function type given to it exists for the compiler alone, with no
 * check of arguments or replies at run time. The group is spread into `requests`, where `Requests`
 * reads each signature back out by member name, and `windowsUsing` finds the windows for a channel
 * by its name string.
 */
import type { AgentHistoryListing, AgentHistoryScope } from '../agents/agent-history'
import type {
  AgentIntegrationProvider,
  AgentIntegrationSkill,
  AgentIntegrationStatus,
} from '../agents/agent-integration'
import type { AgentServiceStatus } from '../agents/agent-service-status'
import type { AgentSettings } from '../agents/agent-settings'
import type { ServiceNotification } from '../notifications/service-notification'
import type { UsageRangeDays, UsageRefresh, UsageSnapshot } from '../usage/usage-records'
import type { SessionTab } from '../workspaces/snapshot'
import { request } from './channel'

/**
 * The member name and the channel string are separate keys, and neither follows from the other:
 * `validateAgentCommand` goes by `settings:`, its neighbours by `agent-settings:`. A member name
 * must stay unique among the groups in `requests`, since a later spread silently replaces an
 * earlier one. No entry gives a refusal text, so `refusal` is undefined throughout. Where several
 * arguments are strings, as the six of `resumeAgentSession`, the compiler does not notice two that
 * are swapped, so their order matters.
 */
export const agentChannels = {
  getAgentSettings: request<() => AgentSettings>('agent-settings:get'),
  setAgentSettings: request<(settings: AgentSettings) => AgentSettings>('agent-settings:set'),
  /** Rejects with the machine's reason when it cannot run the command. */
  validateAgentCommand: request<(provider: string, command: string) => void>(
    'settings:validate-agent-command',
  ),
  codexSupportsNoDaemon: request<(command: string) => boolean>('agent-settings:codex-no-daemon'),
  markAgentSeen: request<(paneId: string) => void>('agent:mark-seen'),

  getAgentServiceInstallationStatus: request<() => AgentServiceStatus>('agent-service:get-status'),
  installAgentService: request<() => AgentServiceStatus>('agent-service:install'),
  getAgentIntegrationStatus: request<(provider: AgentIntegrationProvider) => AgentIntegrationStatus>(
    'agent-integration:get-status',
  ),
  installAgentIntegration:
    request<(provider: AgentIntegrationProvider, skill: AgentIntegrationSkill) => AgentIntegrationStatus>(
      'agent-integration:install',
    ),
  removeAgentIntegration:
    request<(provider: AgentIntegrationProvider, skill: AgentIntegrationSkill) => AgentIntegrationStatus>(
      'agent-integration:remove',
    ),
  installAllAgentIntegrations: request<() => AgentIntegrationStatus[]>('agent-integration:install-all'),

  /** Workspace and path are empty where the scope needs none. */
  listAgentHistory:
    request<
      (
        workspaceId: string,
        limit: number,
        scope: AgentHistoryScope,
        worktreePath: string,
      ) => AgentHistoryListing
    >('agent-history:list'),
  resumeAgentSession:
    request<
      (
        sourceWorkspaceId: string,
        targetWorkspaceId: string,
        provider: string,
        sessionId: string,
        workingDirectory: string,
        command: string,
      ) => SessionTab
    >('agent-history:resume'),
  unlinkAgentSession:
    request<(workspaceId: string, provider: string, sessionId: string) => void>('agent-history:unlink'),
  deleteAgentHistory:
    request<(workspaceId: string, provider: string, sessionId: string, workingDirectory: string) => void>(
      'agent-history:delete',
    ),

  /** Null without a machine. */
  getUsageSnapshot:
    request<(rangeDays: UsageRangeDays, refresh?: UsageRefresh) => UsageSnapshot | null>(
      'usage:get-snapshot',
    ),
  listNotifications: request<() => ServiceNotification[]>('notifications:list'),
  markNotificationsSeen: request<(ids: readonly string[]) => void>('notifications:mark-seen'),
}
