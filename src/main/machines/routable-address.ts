import { routableRemoteHost } from '../../domain/browser/remote-address'
import type { PortForwardRoute } from '../../domain/machines/port-forward'
import { carriesLogin } from '../../domain/web-address'
import { requirePort } from '../hub/validators'

/** An address of the web that a machine could be asked to lead to. */
export function requireRoutableURL(text: string): URL {
  const address = new URL(text)
  if (address.protocol !== 'http:' && address.protocol !== 'https:') {
    throw new Error('Only HTTP(S) URLs can be routed.')
  }
  // Nobody's password goes along.
  if (carriesLogin(address) || !address.hostname) throw new Error('Detected URL is not routable.')
  routableRemoteHost(address.hostname)
  return address
}

export function remotePortOf({ port, protocol }: URL): number {
  if (port !== '') return requirePort(Number(port))
  return protocol === 'https:' ? 443 : 80
}

/** The same page by way of the route. */
export function throughForward({ protocol, pathname, search, hash }: URL, route: PortForwardRoute): string {
  return `${protocol}//127.0.0.1:${route.localPort}${pathname}${search}${hash}`
}
