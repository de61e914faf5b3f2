import { MACHINE_SHOWN, NETWORK_CHANGED } from '../../domain/channels/machine-channels'
import { hear } from '../../shell/channel'
import { woke } from '../../shell/desktop'
import { connectionKeyOf, type SharedConnections } from './shared-connections'

/** Follows which machine each page shows, and looks after what breaks without a sign: by sleep, or by another network. */
export function watchConnections(connections: SharedConnections): void {
  hear(MACHINE_SHOWN, ({ window }, machineId) =>
    connections.activate(window, connectionKeyOf(String(machineId))),
  )
  woke(() => connections.checkHealth())
  hear(NETWORK_CHANGED, (_from, online) => {
    if (online === false) connections.abandonRemote()
    if (online === true) connections.checkHealth()
  })
}
