/*
 * Wraps requests about the machine and its service-wide records in typed calls. Metrics, usage and
 * settings have reply members of their own and go through `read` or `change`. Notifications and
 * workflows instead carry an action and JSON text both ways, so they use `request` directly and
 * have their replies parsed by readers from the domain.
 */
import type { ServiceSettings } from '../../domain/machines/service-settings'
import {
  readServiceNotifications,
  type ServiceNotification,
} from '../../domain/notifications/service-notification'
import { parseJson } from '../../domain/parse-json'
import { fieldsOf } from '../../domain/plain-record'
import type { UsageRangeDays, UsageRefresh } from '../../domain/usage/usage-records'
import { readWorkflowReply } from '../../domain/workflows/read-workflow-reply'
import type { WorkflowAction, WorkflowOperations } from '../../domain/workflows/workflow-operations'
import type { ServiceConnection } from './service-connection'

/** A full refresh reads every transcript on the machine. */
const USAGE_RESCAN_TIMEOUT_MS = 5 * 60_000

/** The machine, and what its service keeps for everybody: settings, notifications and workflows. */
export function machineOperations(service: ServiceConnection) {
  return {
    getSystemMetrics: () => service.read({ getSystemMetrics: {} }, 'systemMetrics'),
    getSystemDetails: () => service.read({ getSystemDetails: {} }, 'systemDetails'),
    async listListeningPorts(): Promise<number[]> {
      return (await service.read({ listListeningPorts: {} }, 'listeningPorts')).ports
    },
    // The refresh becomes two flags: `cached` sets neither, `limits` only `refreshLimits`, and
    // `full` only `forceRefresh`. Only `full` brings its own, longer timeout.
    getUsageSnapshot: (rangeDays: UsageRangeDays, refresh: UsageRefresh = 'cached') =>
      service.read(
        {
          getUsageSnapshot: {
            rangeDays,
            forceRefresh: refresh === 'full',
            refreshLimits: refresh === 'limits',
          },
        },
        'usageSnapshot',
        refresh === 'full' ? USAGE_RESCAN_TIMEOUT_MS : undefined,
      ),

    getServiceSettings: () => service.read({ getServiceSettings: {} }, 'serviceSettings'),
    // The version is taken out of the settings and sent beside them as `expectedVersion`, so
    // callers must pass the one they read.
    replaceServiceSettings: ({ version, ...settings }: Omit<ServiceSettings, 'restartRequiredFields'>) =>
      service.change(
        { replaceServiceSettings: { ...settings, expectedVersion: version } },
        'serviceSettings',
      ),

    async listNotifications(): Promise<ServiceNotification[]> {
      // A reply without JSON counts as an empty text, which ends as an empty list and not as an
      // error.
      const { notificationJson = '' } = await service.request({
        notification: { action: 'list', argumentsJson: '{}' },
      })
      return readServiceNotifications(fieldsOf(parseJson(notificationJson)).notifications)
    },
    async markNotificationsSeen(ids: readonly string[]): Promise<void> {
      await service.request({ notification: { action: 'mark_seen', argumentsJson: JSON.stringify({ ids }) } })
    },
    // The action fixes the type of the result, and `readWorkflowReply` gets the same action to
    // read the parsed reply by. Without arguments an empty JSON object is sent.
    async workflow<Action extends WorkflowAction>(
      action: Action,
      given: object = {},
    ): Promise<ReturnType<WorkflowOperations[Action]>> {
      const argumentsJson = JSON.stringify(given)
      const { workflowJson = '' } = await service.request({ workflow: { action, argumentsJson } })
      return readWorkflowReply(action, parseJson(workflowJson))
    },
  }
}
