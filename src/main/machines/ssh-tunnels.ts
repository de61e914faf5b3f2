import { errorMessage } from '../../domain/error-message'
import { InTurnByKey } from '../../domain/in-turn'
import type { ConnectionProfile } from '../../domain/machines/connection-profile'
import { connectionEndpoint, defaultOverride } from '../../domain/machines/local-connection-override'
import { type PortForwardRoute, portPreferenceKey } from '../../domain/machines/port-forward'
import { PortForwardingManager } from '../../infrastructure/ssh/port-forwarding-manager'
import { type SocksProxyLease, SocksProxyManager } from '../../infrastructure/ssh/socks-proxy-manager'
import type { SavedMachines } from './saved-machines'
import { isRemoteKey, machineIdOf, type SharedConnections } from './shared-connections'

/** The ways that lead from this computer into the networks of its SSH machines. */
export class SSHTunnels {
  readonly portForwards = new PortForwardingManager()
  readonly socksProxies = new SocksProxyManager()
  private readonly pinnedOpenings = new InTurnByKey()

  constructor(
    private readonly saved: SavedMachines,
    private readonly connections: SharedConnections,
  ) {}

  /** A route that everybody who opens the same port shares. It stays until it is closed. */
  async openPinnedPortForward(
    profile: ConnectionProfile,
    remoteHost: string,
    remotePort: number,
    localPort?: number,
  ): Promise<PortForwardRoute> {
    const name = `${profile.connectionId} ${portPreferenceKey(remoteHost, remotePort)}`
    // A route that is still being opened is shared, too.
    return this.pinnedOpenings.run(name, () => this.open(profile, remoteHost, remotePort, localPort, true))
  }

  /** A route for one page of the browser, which closes it. */
  acquirePortForward(
    profile: ConnectionProfile,
    remoteHost: string,
    remotePort: number,
  ): Promise<PortForwardRoute> {
    return this.portForwards.acquire(profile.connectionId, remoteHost, remotePort, () =>
      this.open(profile, remoteHost, remotePort, undefined, false),
    )
  }

  /**
   * The way into the network of the machine that the window shows, for the pages of one browser partition. Null when
   * it shows this computer, or a machine that has been forgotten.
   */
  async browserNetwork(page: number): Promise<SocksProxyLease | null> {
    const profile = this.shownProfile(page)
    if (!profile) return null
    try {
      return await this.socksProxies.acquire(profile, () => this.saved.preparePinnedSSH(profile))
    } catch (error) {
      throw new Error(
        `Could not browse through ${profile.displayName}'s network. Its SSH server may not allow port forwarding (AllowTcpForwarding). ${errorMessage(error)}`,
      )
    }
  }

  /** The saved machine that the window shows. */
  shownProfile(page: number): ConnectionProfile | undefined {
    const key = this.connections.activeConnection(page)?.key
    return key && isRemoteKey(key) ? this.saved.profiles.find(machineIdOf(key)) : undefined
  }

  closeForProfile(profileId: string): void {
    this.portForwards.closeForProfile(profileId)
    this.socksProxies.close(profileId)
  }

  /** The host key is checked each time, also when a running route is handed out. */
  private async open(
    profile: ConnectionProfile,
    remoteHost: string,
    remotePort: number,
    localPort: number | undefined,
    mayShare: boolean,
  ): Promise<PortForwardRoute> {
    const { connectionId } = profile
    const lease = await this.saved.preparePinnedSSH(profile)
    const { override } = lease
    const key = portPreferenceKey(remoteHost, remotePort)
    const wishedPort = localPort ?? override.localPortPreferences[key]
    const route = await this.portForwards.open(profile, remoteHost, remotePort, lease, wishedPort, mayShare)
    try {
      this.saved.stillSaved(profile, override)
      this.saved.overrides.update(connectionId, (current = defaultOverride(connectionId)) => ({
        ...current,
        lastSuccessfulEndpoint: connectionEndpoint(profile, override),
        localPortPreferences: { ...current.localPortPreferences, [key]: route.localPort },
      }))
      return route
    } catch (error) {
      this.portForwards.close(route.id)
      throw error
    }
  }
}
