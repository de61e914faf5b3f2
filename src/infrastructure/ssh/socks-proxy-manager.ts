import type { ConnectionProfile } from '../../domain/machines/connection-profile'
import { CLOSED_WHILE_OPENING } from './port-forwarding-manager'
import { forwardDynamically, type SSHLease } from './ssh-options'
import { openSSHTunnel, type SSHTunnel } from './ssh-tunnel'

interface Proxy {
  opening: Promise<SSHTunnel>
  users: number
}

/** A user's hold on a machine's proxy, which listens on 127.0.0.1. Only the first release counts. */
export interface SocksProxyLease {
  port: number
  release(): void
}

/** At most one SOCKS proxy through each machine, for as long as somebody uses it. */
export class SocksProxyManager {
  private readonly proxies = new Map<string, Proxy>()

  /** `prepare` is called only for the first user. */
  async acquire(profile: ConnectionProfile, prepare: () => Promise<SSHLease>): Promise<SocksProxyLease> {
    const { connectionId } = profile
    const proxy = this.proxies.get(connectionId) ?? this.open(profile, prepare)
    proxy.users += 1
    const { port } = await proxy.opening
    if (this.proxies.get(connectionId) !== proxy) throw new Error(CLOSED_WHILE_OPENING)
    let isHeld = true
    const release = () => {
      if (isHeld) proxy.users -= 1
      isHeld = false
      if (proxy.users === 0) this.end(connectionId, proxy)
    }
    return { port, release }
  }

  /** Whoever uses it. Their pages then load nothing, and never reach the network from this computer instead. */
  close(connectionId: string): void {
    const proxy = this.proxies.get(connectionId)
    if (proxy) this.end(connectionId, proxy)
  }

  private open(profile: ConnectionProfile, prepare: () => Promise<SSHLease>): Proxy {
    const { connectionId } = profile
    const opening = prepare().then(lease => openSSHTunnel(profile, lease, forwardDynamically))
    const proxy = { opening, users: 0 }
    this.proxies.set(connectionId, proxy)
    const forget = () => this.forget(connectionId, proxy)
    opening.then(({ ended }) => ended).then(forget, forget)
    return proxy
  }

  private end(connectionId: string, proxy: Proxy): void {
    this.forget(connectionId, proxy)
    proxy.opening.then(
      tunnel => tunnel.end(),
      // Whoever waits for the proxy is told.
      () => {},
    )
  }

  /** Another may have taken its place. */
  private forget(connectionId: string, proxy: Proxy): void {
    if (this.proxies.get(connectionId) === proxy) this.proxies.delete(connectionId)
  }
}
