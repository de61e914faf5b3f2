import type { ServiceClient } from '../../infrastructure/service-client/service-client'
import { isRemoteKey, type SharedConnections } from '../machines/shared-connections'

/** The machine that a window showed when it asked. Asking again later could find the same paths on another one. */
export interface CapturedConnection {
  client: ServiceClient
  remote: boolean
  /** Whether the window still shows this machine, over the same connection. */
  isCurrent(): boolean
}

export function captureConnection(connections: SharedConnections, page: number): CapturedConnection {
  const { key, client } = connections.forWindow(page)
  return {
    client,
    remote: isRemoteKey(key),
    isCurrent: () => connections.activeConnection(page)?.client === client,
  }
}
