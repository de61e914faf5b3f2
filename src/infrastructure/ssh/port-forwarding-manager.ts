import { randomUUID } from 'node:crypto'
import type { ConnectionProfile } from '../../domain/machines/connection-profile'
import { type PortForwardRoute, portPreferenceKey } from '../../domain/machines/port-forward'
import { forwardPort, type SSHLease } from './ssh-options'
import { openSSHTunnel, type SSHTunnel } from './ssh-tunnel'

export const CLOSED_WHILE_OPENING = 'The connection closed while the browser route was opening.'

interface Entry {
  route: PortForwardRoute
  tunnel: SSHTunnel
}

/** Which port of which machine a route leads to. */
interface Destination {
  profileId: string
  remoteHost: string
  remotePort: number
}

/** Lends ports of machines to this computer. Several routes may share one ssh, which ends with the last of them. */
export class PortForwardingManager {
  private readonly entries = new Map<string, Entry>()
  /** The id of the route that users have opened to each port, until it is closed. It outlasts a lost line. */
  private readonly wanted = new Map<string, string>()
  private readonly openings = new Map<string, Promise<PortForwardRoute>>()
  /** How often each machine's routes have been closed as a whole. */
  private readonly closings = new Map<string, number>()

  /** `portsChanged` is called when an ssh has begun or ceased to listen. */
  constructor(
    private readonly portsChanged: () => void,
    private readonly openAgain: (route: PortForwardRoute) => void,
  ) {}

  /** Takes over the lease. Only a wanted route is shared. Any port does where none is wished. */
  async open(
    profile: ConnectionProfile,
    remoteHost: string,
    remotePort: number,
    lease: SSHLease,
    wishedPort: number | undefined,
    isWanted: boolean,
  ): Promise<PortForwardRoute> {
    const destination = { profileId: profile.connectionId, remoteHost, remotePort }
    const key = routeKey(profile.connectionId, remoteHost, remotePort)
    const shared = isWanted && this.entries.get(this.wanted.get(key) ?? '')
    if (shared) {
      lease.dispose()
      return shared.route
    }
    const tunnel = await openSSHTunnel(
      profile,
      lease,
      port => forwardPort(port, remoteHost, remotePort),
      wishedPort,
    )
    const { port: localPort } = tunnel
    const url = `http://127.0.0.1:${localPort}/`
    void tunnel.ended.then(() => this.forget(tunnel))
    const route = this.add(
      { route: { id: '', ...destination, localPort, url, isForbidden: false }, tunnel },
      isWanted ? this.wanted.get(key) : undefined,
    )
    if (isWanted) this.wanted.set(key, route.id)
    this.portsChanged()
    return route
  }

  /** A route for its caller alone. Only the first to the same port is made by `create`. */
  async acquire(
    profileId: string,
    remoteHost: string,
    remotePort: number,
    create: () => Promise<PortForwardRoute>,
  ): Promise<PortForwardRoute> {
    const destination = { profileId, remoteHost, remotePort }
    const key = routeKey(profileId, remoteHost, remotePort)
    for (;;) {
      const [open] = this.entriesTo(destination)
      if (open) return this.retain(open.route.id)
      const opening = this.openings.get(key)
      if (!opening) break
      await opening
    }
    const opening = this.unlessClosed(profileId, create).finally(() => this.openings.delete(key))
    this.openings.set(key, opening)
    return opening
  }

  /** Another route through the same ssh. */
  retain(routeId: string): PortForwardRoute {
    const entry = this.entries.get(routeId)
    if (!entry) throw new Error('The browser route is no longer available.')
    return this.add(entry)
  }

  isWanted(routeId: string): boolean {
    return [...this.wanted.values()].includes(routeId)
  }

  leadsTo(profileId: string, remoteHost: string, remotePort: number): boolean {
    return this.entriesTo({ profileId, remoteHost, remotePort }).length > 0
  }

  list(): PortForwardRoute[] {
    return [...this.entries.values()].map(({ route, tunnel }) => ({
      ...route,
      isForbidden: tunnel.isForbidden,
    }))
  }

  /** Does nothing for a route that has ended already. */
  close(routeId: string): void {
    const tunnel = this.entries.get(routeId)?.tunnel
    this.entries.delete(routeId)
    for (const [key, id] of this.wanted) if (id === routeId) this.wanted.delete(key)
    const isUsed = [...this.entries.values()].some(entry => entry.tunnel === tunnel)
    if (!isUsed) tunnel?.end()
  }

  /**
   * Comes before somebody opens a route or loads a page: only a new login finds out whether a server allows by now what
   * it has forbidden. Sites that try again by themselves cause none.
   */
  closeForbidden(): void {
    for (const { id } of this.list().filter(({ isForbidden }) => isForbidden)) this.close(id)
  }

  /** Also voids what is still being opened. */
  closeForProfile(profileId: string): void {
    this.closings.set(profileId, this.closingsOf(profileId) + 1)
    for (const { id } of this.list().filter(route => route.profileId === profileId)) this.close(id)
    for (const key of this.wanted.keys()) if (key.startsWith(profileId)) this.wanted.delete(key)
  }

  private async unlessClosed(
    profileId: string,
    create: () => Promise<PortForwardRoute>,
  ): Promise<PortForwardRoute> {
    const before = this.closingsOf(profileId)
    const isClosed = () => this.closingsOf(profileId) !== before
    const route = await create().catch(error => {
      throw isClosed() ? new Error(CLOSED_WHILE_OPENING) : error
    })
    if (!isClosed()) return route
    this.close(route.id)
    throw new Error(CLOSED_WHILE_OPENING)
  }

  private closingsOf(profileId: string): number {
    return this.closings.get(profileId) ?? 0
  }

  private entriesTo({ profileId, remoteHost, remotePort }: Destination): Entry[] {
    return [...this.entries.values()].filter(
      ({ route }) =>
        route.profileId === profileId && route.remoteHost === remoteHost && route.remotePort === remotePort,
    )
  }

  private add(entry: Entry, id: string = randomUUID()): PortForwardRoute {
    const route = { ...entry.route, id }
    this.entries.set(route.id, { ...entry, route })
    return route
  }

  private forget(tunnel: SSHTunnel): void {
    for (const [id, entry] of this.entries) {
      if (entry.tunnel !== tunnel) continue
      this.entries.delete(id)
      if (this.isWanted(id)) this.openAgain(entry.route)
    }
    this.portsChanged()
  }
}

/** Names what a route leads to. */
export function routeKey(profileId: string, remoteHost: string, remotePort: number): string {
  return `${profileId} ${portPreferenceKey(remoteHost, remotePort)}`
}
