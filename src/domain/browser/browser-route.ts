import type { PortForwardRoute } from '../machines/port-forward'
import { parseWebAddress } from '../web-address'

/** Where a browser tab finds its page. */
export interface BrowserRoute {
  url: string
  /** The address on the remote machine, when the page is reached through a forward. */
  remoteURL: string | null
  forward: PortForwardRoute | null
}

/** An address on the origin `from`, as it is called on the origin `to`. Every other address stays as it is. */
export function rebaseURL(url: string, from: string, to: string | null): string {
  const address = parseWebAddress(url)
  const target = to === null ? undefined : parseWebAddress(to)
  if (!address || !target || address.origin !== parseWebAddress(from)?.origin) return url
  return `${target.origin}${address.pathname}${address.search}${address.hash}`
}
