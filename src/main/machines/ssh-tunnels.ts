import { setTimeout as sleep } from 'node:timers/promises'
import { isOwnLoopback, routableRemoteHost } from '../../domain/browser/remote-address'
import { errorMessage } from '../../domain/error-message'
import { InTurnByKey } from '../../domain/in-turn'
import type { ConnectionProfile } from '../../domain/machines/connection-profile'
import { connectionEndpoint, defaultOverride } from '../../domain/machines/local-connection-override'
import { type PortForwardRoute, portPreferenceKey } from '../../domain/machines/port-forward'
import { isRetryableConnectionError, reconnectDelay } from '../../domain/machines/reconnecting'
import { PortForwardingManager, routeKey } from '../../infrastructure/ssh/port-forwarding-manager'
import { SocksProxyManager } from '../../infrastructure/ssh/socks-proxy-manager'
import { createEvent } from '../../shell/subscription'
import { remotePortOf, throughForward } from './routable-address'
import type { SavedMachines } from './saved-machines'
import { isRemoteKey, machineIdOf, remoteConnectionKey, type SharedConnections } from './shared-connections'
import { sharesLoopback } from './shares-loopback'

/** Opens ports of this computer that lead to a machine, each until it is released. */
export interface SiteMachine {
  /** A SOCKS proxy into its network. */
  openNetwork(): Promise<SiteWay>
  openPort(host: string, port: number): Promise<SiteWay>
}

export interface SiteWay {
  port: number
  release(): void
}

/** The ways that lead from this computer into the networks of its SSH machines. */
export class SSHTunnels {
  private readonly changed = createEvent()
  /** A port of this computer leads to a machine now, or has ceased to. */
  readonly routesChanged = this.changed.on
  readonly portForwards = new PortForwardingManager(
    () => this.changed.emit(),
    route => void this.openAgain(route),
  )
  readonly socksProxies = new SocksProxyManager()
  private readonly pinnedOpenings = new InTurnByKey()
  private readonly siteForwards = new Set<string>()

  constructor(
    private readonly saved: SavedMachines,
    private readonly connections: SharedConnections,
  ) {}

  /** A route that everybody who opens the same port shares. It outlasts a lost line, until it is closed. */
  async openPinnedPortForward(
    profile: ConnectionProfile,
    remoteHost: string,
    remotePort: number,
    localPort?: number,
  ): Promise<PortForwardRoute> {
    const name = routeKey(profile.connectionId, remoteHost, remotePort)
    // A route that is still being opened is shared, too.
    return this.pinnedOpenings.run(name, () => this.openPinned(profile, remoteHost, remotePort, localPort))
  }

  /** A route for one page of the browser, which closes it. */
  async acquirePortForward(
    profile: ConnectionProfile,
    remoteHost: string,
    remotePort: number,
  ): Promise<PortForwardRoute> {
    const route = await this.acquire(profile, remoteHost, remotePort)
    this.endSpareForwards()
    return route
  }

  private acquire(
    profile: ConnectionProfile,
    remoteHost: string,
    remotePort: number,
  ): Promise<PortForwardRoute> {
    return this.portForwards.acquire(profile.connectionId, remoteHost, remotePort, () =>
      // At the machine's own number a site could wait for what other programs of this computer tell theirs.
      this.open(profile, remoteHost, remotePort, undefined, false),
    )
  }

  /** How sites of this service reach its machine, whichever the windows show by then. */
  siteMachine(serviceId: string): SiteMachine {
    return {
      openNetwork: async () => this.openNetwork(this.connectedProfile(serviceId)),
      openPort: async (host, port) => {
        const { id, localPort } = await this.acquire(this.connectedProfile(serviceId), host, port)
        this.siteForwards.add(id)
        this.endSpareForwards()
        return { port: localPort, release: () => this.closeSiteForward(id) }
      },
    }
  }

  /** Sites go on asking while a machine is away, and each time ssh would try to log in. */
  connectedProfile(serviceId: string): ConnectionProfile {
    const profile = this.saved.profiles.list().find(({ connectionId }) => {
      const connection = this.connections.get(remoteConnectionKey(connectionId))
      return connection?.identity.serviceId === serviceId
    })
    if (!profile) throw new Error('The machine is not connected.')
    return profile
  }

  /** Where this computer reaches a page that the window's machine has for itself, if a route leads there. */
  localOriginOf(windowId: number, url: string): string | undefined {
    const address = new URL(url)
    const profile = this.shownProfile(windowId)
    if (!profile || !isOwnLoopback(address.hostname)) return undefined
    const remoteHost = routableRemoteHost(address.hostname)
    const route = this.portForwards
      .list()
      .find(
        route =>
          route.profileId === profile.connectionId &&
          route.remoteHost === remoteHost &&
          route.remotePort === remotePortOf(address),
      )
    return route && new URL(throughForward(address, route)).origin
  }

  /** The saved machine that the window shows. */
  private shownProfile(windowId: number): ConnectionProfile | undefined {
    const key = this.connections.activeConnection(windowId)?.key
    return key && isRemoteKey(key) ? this.saved.profiles.find(machineIdOf(key)) : undefined
  }

  private async openNetwork(profile: ConnectionProfile): Promise<SiteWay> {
    try {
      return await this.socksProxies.acquire(profile, () => this.saved.preparePinnedSSH(profile))
    } catch (error) {
      throw new Error(
        `Could not browse through ${profile.displayName}'s network. Its SSH server may not allow port forwarding (AllowTcpForwarding). ${errorMessage(error)}`,
      )
    }
  }

  /** What a site has asked for by itself ends, and is not listed, where a tab or the user has the same port. */
  private endSpareForwards(): void {
    const routes = this.portForwards.list()
    const lasting = routes.filter(({ id }) => !this.siteForwards.has(id))
    for (const { id, localPort } of routes) {
      const isSpare = this.siteForwards.has(id) && lasting.some(route => route.localPort === localPort)
      if (isSpare) this.closeSiteForward(id)
    }
  }

  private closeSiteForward(id: string): void {
    this.siteForwards.delete(id)
    this.portForwards.close(id)
  }

  closeForProfile(profileId: string): void {
    this.portForwards.closeForProfile(profileId)
    this.socksProxies.close(profileId)
  }

  /** At the same port as the last time, or at the machine's own number, if those are free. */
  private async openPinned(
    profile: ConnectionProfile,
    remoteHost: string,
    remotePort: number,
    localPort: number | undefined,
  ): Promise<PortForwardRoute> {
    this.portForwards.closeForbidden()
    const { connectionId } = profile
    const key = portPreferenceKey(remoteHost, remotePort)
    const earlierPort = this.saved.overrides.get(connectionId)?.localPortPreferences[key]
    const wishedPort = localPort ?? earlierPort ?? remotePort
    const machine = this.connections.get(remoteConnectionKey(connectionId))?.client
    // The route would take the port from the program that it is for, and lead to itself while there is none.
    const isItsOwnEnd = wishedPort === remotePort && (!machine || (await sharesLoopback(machine)))
    const route = await this.open(profile, remoteHost, remotePort, isItsOwnEnd ? undefined : wishedPort, true)
    this.saved.overrides.update(connectionId, (current = defaultOverride(connectionId)) => ({
      ...current,
      localPortPreferences: { ...current.localPortPreferences, [key]: route.localPort },
    }))
    return route
  }

  private async openAgain({
    id,
    profileId,
    remoteHost,
    remotePort,
    localPort,
  }: PortForwardRoute): Promise<void> {
    for (let failures = 0; ; failures++) {
      // Also before the first try: some servers end each ssh soon.
      await sleep(reconnectDelay(failures))
      if (!this.portForwards.isWanted(id)) return
      try {
        const profile = this.saved.profiles.require(profileId)
        const route = await this.pinnedOpenings.run(routeKey(profileId, remoteHost, remotePort), () =>
          this.open(profile, remoteHost, remotePort, localPort, true),
        )
        // The user has closed it meanwhile.
        if (route.id !== id) this.portForwards.close(route.id)
        return
      } catch (error) {
        if (!isRetryableConnectionError(errorMessage(error))) return this.portForwards.close(id)
      }
    }
  }

  /** The host key is checked each time, also when a running route is handed out. */
  private async open(
    profile: ConnectionProfile,
    remoteHost: string,
    remotePort: number,
    wishedPort: number | undefined,
    mayShare: boolean,
  ): Promise<PortForwardRoute> {
    const { connectionId } = profile
    const lease = await this.saved.preparePinnedSSH(profile)
    const { override } = lease
    const route = await this.portForwards.open(profile, remoteHost, remotePort, lease, wishedPort, mayShare)
    try {
      this.saved.stillSaved(profile, override)
      this.saved.overrides.update(connectionId, (current = defaultOverride(connectionId)) => ({
        ...current,
        lastSuccessfulEndpoint: connectionEndpoint(profile, override),
      }))
      return route
    } catch (error) {
      this.portForwards.close(route.id)
      throw error
    }
  }
}
