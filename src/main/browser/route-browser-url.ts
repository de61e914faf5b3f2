/*
 * Decides whether an address in a browser review leads to a remote machine, and opens a port
 * forward to it if so. The asker is checked first, then the address, then the saved profile, and
 * the forward comes last because it is the only step that must be undone. Null means that no route
 * is needed, while a request that does not fit throws.
 */
import { routableRemoteHost, shouldRouteRemoteURL } from '../../domain/browser/remote-address'
import type { PortForwardRoute } from '../../domain/machines/port-forward'
import type { Asker } from '../hub/answer-requests'
import { remotePortOf, requireRoutableURL } from '../machines/routable-address'
import type { SavedMachines } from '../machines/saved-machines'
import { isRemoteKey, machineIdOf, type SharedConnections } from '../machines/shared-connections'
import type { SSHTunnels } from '../machines/ssh-tunnels'

/** Opens the port of a remote machine to which the address leads. The tab closes it. Nothing for all other addresses. */
export async function routeBrowserURL(
  connections: SharedConnections,
  { profiles }: SavedMachines,
  tunnels: SSHTunnels,
  from: Asker,
  url: unknown,
  serviceId: unknown,
): Promise<PortForwardRoute | null> {
  if (typeof url !== 'string') throw new Error('Invalid browser review URL.')
  const { key, identity } = connections.require(from)
  if (identity.serviceId !== serviceId) throw new Error('Browser route belongs to another service.')
  if (url === 'about:blank') return null
  const address = requireRoutableURL(url)
  if (!isRemoteKey(key) || !shouldRouteRemoteURL(address.hostname, true)) return null
  const profile = profiles.find(machineIdOf(key))
  if (!profile) throw new Error('Remote profile for this browser review was not found.')
  const remoteHost = routableRemoteHost(address.hostname)
  const forward = await tunnels.acquirePortForward(profile, remoteHost, remotePortOf(address))
  // During the wait the asker may have gone or changed to another machine. The forward is closed
  // here, since the caller gets an error and never learns its id.
  if (connections.find(from)?.key !== key) {
    tunnels.portForwards.close(forward.id)
    throw new Error('Browser connection changed while preparing the route.')
  }
  return forward
}
