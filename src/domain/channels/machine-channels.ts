import type { MachineConnectResult } from '../machines/connecting'
import type { ServiceSettings } from '../machines/service-settings'
import type { SystemDetails, SystemMetrics } from '../machines/system-records'
import type { MachineEvent } from '../service/service-event'
import type { ServiceSnapshot } from '../workspaces/snapshot'
import { pushed, request } from './channel'

export const machineChannels = {
  connectLocal: request<(installUpdate?: boolean) => MachineConnectResult>('service:connect-local'),
  connectRemote:
    request<(profileId: string, installUpdate?: boolean) => MachineConnectResult>('service:connect-remote'),
  getSnapshot: request<() => ServiceSnapshot>('service:get-snapshot'),
  getSystemMetrics: request<() => SystemMetrics>('service:get-system-metrics'),
  getSystemDetails: request<() => SystemDetails>('service:get-system-details'),
  getServiceSettings: request<() => ServiceSettings>('settings:get'),
  /** Refused when the window shows another service by now. */
  replaceServiceSettings:
    request<(settings: Omit<ServiceSettings, 'restartRequiredFields'>, serviceId: string) => ServiceSettings>(
      'settings:replace',
    ),
}

/** A notice of the bridge itself, with true or false: whether the page's network is there. */
export const NETWORK_CHANGED = 'service:network-changed'

/** Another notice, with the machine's id: the page shows that machine from now on. */
export const MACHINE_SHOWN = 'service:machine-shown'

export const machinePushes = {
  onServiceEvent: pushed<MachineEvent>('service:event'),
}
