import { NETWORK_CHANGED } from '../../domain/channels/machine-channels'
import { hear } from '../../shell/channel'
import { woke } from '../../shell/desktop'
import type { SharedConnections } from './shared-connections'

/** Connections break without a sign while the computer sleeps or changes its network. */
export function watchConnections(connections: SharedConnections): void {
  woke(() => connections.checkHealth())
  hear(NETWORK_CHANGED, (_from, online) => {
    if (online === false) connections.abandonRemote()
    if (online === true) connections.checkHealth()
  })
}
