/** A port of this computer from which ssh carries every connection to a port that a machine can reach. */
export interface PortForwardRoute {
  id: string
  /** The saved machine. */
  profileId: string
  /** As the machine names it. */
  remoteHost: string
  remotePort: number
  /** On 127.0.0.1. */
  localPort: number
  url: string
  /** The machine's SSH server has not let a connection through. */
  isForbidden: boolean
}

/** Names a machine's port in the list of the local ports that its routes had last. */
export function portPreferenceKey(remoteHost: string, remotePort: number): string {
  return `${remoteHost}:${remotePort}`
}
