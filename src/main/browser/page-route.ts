import { isOwnLoopback, routableRemoteHost } from '../../domain/browser/remote-address'
import type { PortForwardRoute } from '../../domain/machines/port-forward'
import { parseWebAddress } from '../../domain/web-address'
import { remotePortOf } from '../machines/routable-address'
import type { SSHTunnels } from '../machines/ssh-tunnels'

/** The port at which other programs of this computer find a machine's own page, for as long as the page is there. */
export class PageRoute {
  #origin: string | undefined
  #route: PortForwardRoute | undefined
  #lastChange: Promise<unknown> = Promise.resolve()

  constructor(
    private readonly tunnels: SSHTunnels,
    private readonly serviceId: string,
  ) {}

  /** Settles with whether a new way has taken the place of one that has ended. */
  follow(url: string): Promise<boolean> {
    const change = this.#lastChange.then(() => this.#lead(url)).catch(() => false)
    this.#lastChange = change
    return change
  }

  end(): void {
    void this.#lastChange.then(() => this.#release())
  }

  async #lead(url: string): Promise<boolean> {
    const { hostname = '', origin } = parseWebAddress(url) ?? {}
    const wanted = isOwnLoopback(hostname) ? origin : undefined
    const hadRoute = this.#route !== undefined
    const isOpen = this.tunnels.portForwards.list().some(({ id }) => id === this.#route?.id)
    const isSame = wanted === this.#origin
    if (isSame && (isOpen || !wanted)) return false
    this.#release()
    this.#origin = wanted
    if (wanted) this.#route = await this.#acquire(new URL(url))
    return isSame && hadRoute
  }

  #acquire(address: URL): Promise<PortForwardRoute> {
    const profile = this.tunnels.connectedProfile(this.serviceId)
    const remoteHost = routableRemoteHost(address.hostname)
    return this.tunnels.acquirePortForward(profile, remoteHost, remotePortOf(address))
  }

  #release(): void {
    if (this.#route) this.tunnels.portForwards.close(this.#route.id)
    this.#route = undefined
  }
}
