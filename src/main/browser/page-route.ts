import { setTimeout as sleep } from 'node:timers/promises'
import { isOwnLoopback, routableRemoteHost } from '../../domain/browser/remote-address'
import { errorMessage } from '../../domain/error-message'
import type { PortForwardRoute } from '../../domain/machines/port-forward'
import { isRetryableConnectionError, reconnectDelay } from '../../domain/machines/reconnecting'
import { parseWebAddress } from '../../domain/web-address'
import { remotePortOf } from '../machines/routable-address'
import type { SSHTunnels } from '../machines/ssh-tunnels'

/** The port at which other programs of this computer find a machine's own page, for as long as the page is there. */
export class PageRoute {
  #origin: string | undefined
  #route: PortForwardRoute | undefined
  #lastChange: Promise<unknown> = Promise.resolve()
  #latest = new AbortController()

  constructor(
    private readonly tunnels: SSHTunnels,
    private readonly serviceId: string,
  ) {}

  /** Settles with whether there is a way now where there was none. A busy server refuses some at first. */
  follow(url: string): Promise<boolean> {
    this.#latest.abort()
    this.#latest = new AbortController()
    const { signal } = this.#latest
    const change = this.#lastChange.then(() => this.#lead(url, signal)).catch(() => false)
    this.#lastChange = change
    return change
  }

  end(): void {
    this.#latest.abort()
    void this.#lastChange.then(() => this.#release())
  }

  async #lead(url: string, signal: AbortSignal): Promise<boolean> {
    const { hostname = '', origin } = parseWebAddress(url) ?? {}
    const wanted = isOwnLoopback(hostname) ? origin : undefined
    const isOpen = this.tunnels.portForwards.list().some(({ id }) => id === this.#route?.id)
    if (wanted === this.#origin && (isOpen || !wanted)) return false
    this.#release()
    this.#origin = wanted
    return wanted !== undefined && this.#open(new URL(url), signal)
  }

  async #open(address: URL, signal: AbortSignal): Promise<boolean> {
    const remoteHost = routableRemoteHost(address.hostname)
    const remotePort = remotePortOf(address)
    for (let failures = 0; ; failures++) {
      // A machine that is away has its pages ask anew when it is back.
      const profile = this.tunnels.connectedProfile(this.serviceId)
      const wasThere = this.tunnels.portForwards.leadsTo(profile.connectionId, remoteHost, remotePort)
      try {
        this.#route = await this.tunnels.acquirePortForward(profile, remoteHost, remotePort)
        return !wasThere
      } catch (error) {
        if (!isRetryableConnectionError(errorMessage(error))) throw error
      }
      await sleep(reconnectDelay(failures), undefined, { signal })
    }
  }

  #release(): void {
    if (this.#route) this.tunnels.portForwards.close(this.#route.id)
    this.#route = undefined
  }
}
