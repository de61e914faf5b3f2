import type { ServiceSettings } from '../../domain/machines/service-settings'
import type { UsageRangeDays, UsageRefresh } from '../../domain/usage/usage-records'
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
    replaceServiceSettings: ({ version, ...settings }: Omit<ServiceSettings, 'restartRequiredFields'>) =>
      service.change(
        { replaceServiceSettings: { ...settings, expectedVersion: version } },
        'serviceSettings',
      ),

    /** Arguments and answer are JSON texts. */
    async notification(action: string, argumentsJson: string): Promise<string> {
      return (await service.request({ notification: { action, argumentsJson } })).notificationJson ?? '{}'
    },
    async workflow(action: string, argumentsJson: string): Promise<string> {
      return (await service.request({ workflow: { action, argumentsJson } })).workflowJson ?? '{}'
    },
  }
}
