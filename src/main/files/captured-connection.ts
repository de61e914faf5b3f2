import type { ServiceClient } from '../../infrastructure/service-client/service-client'
import type { Asker } from '../hub/answer-requests'
import { type FileTransferHandle, isRemoteKey, type SharedConnections } from '../machines/shared-connections'

/** The machine that a window showed when it asked. Asking again later could find the same paths on another one. */
export interface CapturedConnection {
  key: string
  client: ServiceClient
  remote: boolean
  /** Whether the window still shows this machine, over the same connection. */
  isCurrent(): boolean
  /** Throws once the window shows another machine. */
  refuseWhenLeft(): void
  /** Opens a connection for bulk, which delays no terminal. It stays when the window leaves the machine. */
  openTransfer(): Promise<FileTransferHandle>
  /** Lends such a connection. */
  withTransferClient<Result>(work: (client: ServiceClient) => Promise<Result>): Promise<Result>
}

export function captureConnection(connections: SharedConnections, from: Asker): CapturedConnection {
  const { windowId } = from
  const { key, client } = connections.require(from)
  const refuseWhenLeft = () => {
    if (connections.activeConnection(windowId)?.key !== key) throw new Error('The active machine changed.')
  }
  const openTransfer = async () => {
    refuseWhenLeft()
    return connections.openFileTransfer(key)
  }
  return {
    key,
    client,
    remote: isRemoteKey(key),
    isCurrent: () => connections.activeConnection(windowId)?.client === client,
    refuseWhenLeft,
    openTransfer,
    async withTransferClient(work) {
      const transfer = await openTransfer()
      return work(transfer.client).finally(() => transfer.close())
    },
  }
}
