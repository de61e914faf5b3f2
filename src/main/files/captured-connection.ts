import type { ServiceClient } from '../../infrastructure/service-client/service-client'
import { type FileTransferHandle, isRemoteKey, type SharedConnections } from '../machines/shared-connections'

/** The machine that a window showed when it asked. Asking again later could find the same paths on another one. */
export interface CapturedConnection {
  client: ServiceClient
  remote: boolean
  /** Whether the window still shows this machine, over the same connection. */
  isCurrent(): boolean
  /** A connection for bulk, which delays no terminal. */
  openTransfer(): Promise<FileTransferHandle>
}

export function captureConnection(connections: SharedConnections, page: number): CapturedConnection {
  const { key, client } = connections.forWindow(page)
  return {
    client,
    remote: isRemoteKey(key),
    isCurrent: () => connections.activeConnection(page)?.client === client,
    async openTransfer() {
      if (connections.activeConnection(page)?.key !== key) throw new Error('The active machine changed.')
      return connections.openFileTransferForWindow(page)
    },
  }
}
