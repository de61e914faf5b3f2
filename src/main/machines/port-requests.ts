/*
 * Lists, opens and closes port forwards, and opens addresses detected in terminals. A detected
 * address is first offered to the agent of its pane, then opened directly if it needs no route,
 * and otherwise opened through a pinned forward to the remote host. The answer is the route when a
 * forward was used, and null in the other cases.
 */
import { routableRemoteHost, shouldRouteRemoteURL } from '../../domain/browser/remote-address'
import type { portChannels } from '../../domain/channels/port-channels'
import { openAddress } from '../../shell/desktop'
import type { RequestHandlers } from '../hub/answer-requests'
import { requireId, requirePort } from '../hub/validators'
import type { AppPreferenceStore } from '../preferences/preference-store'
import { openAgentLink } from './open-agent-link'
import { remotePortOf, requireRoutableURL, throughForward } from './routable-address'
import type { SavedMachines } from './saved-machines'
import { LOCAL_CONNECTION_KEY, type SharedConnections } from './shared-connections'
import type { SSHTunnels } from './ssh-tunnels'

/** The answers about ports of machines, and about addresses that lead there. */
export function portRequests(
  connections: SharedConnections,
  { profiles }: SavedMachines,
  tunnels: SSHTunnels,
  preferences: AppPreferenceStore,
): RequestHandlers<typeof portChannels> {
  return {
    listListeningPorts: from => connections.require(from).client.listListeningPorts(),
    listPortForwards: () => tunnels.portForwards.list(),
    openPortForward: (_from, profileId, remotePort, localPort) => {
      const profile = profiles.require(requireId(profileId, 'profileId'))
      // Zero means that no local port is wished for. Any other value has to pass as a port.
      const wished = localPort === 0 ? undefined : requirePort(localPort)
      return tunnels.openPinnedPortForward(profile, '127.0.0.1', requirePort(remotePort), wished)
    },
    closePortForward: (_from, forwardId) => tunnels.portForwards.close(requireId(forwardId, 'forwardId')),
    openDetectedURL: async (from, url, routeLocalhost, paneId) => {
      if (typeof url !== 'string' || typeof routeLocalhost !== 'boolean') {
        throw new Error('Invalid detected URL.')
      }
      // Fails for other protocols and for addresses with a login, before anything is opened. From
      // here on the parsed form is used, not the raw text.
      const address = requireRoutableURL(url)
      // Null is allowed and skips the agent step, but undefined is refused.
      if (paneId !== null && typeof paneId !== 'string') throw new Error('Source terminal pane is required.')
      if (paneId !== null && (await openAgentLink(address.href, paneId, from, connections, preferences))) {
        return null
      }
      const { machineId } = from
      if (machineId === LOCAL_CONNECTION_KEY || !shouldRouteRemoteURL(address.hostname, routeLocalhost)) {
        await openAddress(address.href)
        return null
      }
      const profile = profiles.find(machineId)
      if (!profile) throw new Error('Remote profile for this terminal was not found.')
      const remoteHost = routableRemoteHost(address.hostname)
      // A missing port becomes 443 for https and 80 for http. If remote port 3000 gets local port
      // 50000, the page opens on 50000 with its path, query and hash unchanged.
      const route = await tunnels.openPinnedPortForward(profile, remoteHost, remotePortOf(address))
      await openAddress(throughForward(address, route))
      return route
    },
  }
}
