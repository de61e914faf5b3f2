import type { PortForwardRoute } from '../machines/port-forward'
import { request } from './channel'

export const portChannels = {
  /** The TCP ports on which the machine's programs listen. */
  listListeningPorts: request<() => number[]>('ports:list'),
  /** The open routes, to whichever machine. */
  listPortForwards: request<() => PortForwardRoute[]>('ports:list-forwards'),
  /** Leads to the machine's own loopback address. With the local port 0 any will do. */
  openPortForward:
    request<(profileId: string, remotePort: number, localPort: number) => PortForwardRoute>(
      'ports:open-forward',
    ),
  closePortForward: request<(forwardId: string) => void>('ports:close-forward'),
  /**
   * Opens a web address of the machine in the system's browser, or where the user wants links of agents when it comes
   * from the terminal of one. An address that only the machine can reach goes through a route, which is the answer.
   */
  openDetectedURL: request<
    (url: string, routeLocalhost: boolean, paneId: string | null) => PortForwardRoute | null
  >('external:open-detected-url'),
}
