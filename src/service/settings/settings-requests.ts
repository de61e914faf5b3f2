/*
 * Answers the requests that read or replace the settings of the service and of the agents. The
 * checks lie in the two replace functions, and each answer carries the value that holds
 * afterwards.
 */
import type { AgentSettings } from '../../domain/agents/agent-settings'
import type { ServiceSettings } from '../../domain/machines/service-settings'
import type { Announcements } from '../connections/announcements'
import type { RequestHandlers } from '../requests/requests'
import type { StateFile } from '../state/state-file'
import type { Terminals } from '../terminals/terminals'
import { replaceAgentSettings } from './agent-settings'
import { replaceServiceSettings } from './service-settings'

export function settingsRequests(
  serviceSettings: StateFile<ServiceSettings>,
  agentSettings: StateFile<AgentSettings>,
  terminals: Terminals,
  announcements: Announcements,
) {
  return {
    /** Clients also ask this to see whether the connection still works. */
    getServiceSettings: () => ({ serviceSettings: serviceSettings.value }),

    async replaceServiceSettings(replacement) {
      await replaceServiceSettings(serviceSettings, replacement)
      // A refused replacement throws above, so the terminals are told only of a scrollback that
      // has been taken.
      terminals.applyScrollback()
      return { serviceSettings: serviceSettings.value }
    },

    getAgentSettings: () => ({ agentSettings: agentSettings.value }),

    replaceAgentSettings(replacement) {
      replaceAgentSettings(agentSettings, replacement)
      // Told after the change, so that a client that asks again on hearing it gets the new
      // settings.
      announcements.tellStateChanged('AGENT_SETTINGS_CHANGED')
      return { agentSettings: agentSettings.value }
    },
  } satisfies Partial<RequestHandlers>
}
