import type { fileChannels } from '../../domain/channels/file-channels'
import type { Caller } from '../../shell/channel'
import { openFile } from '../../shell/desktop'
import type { RequestHandlers } from '../hub/answer-requests'
import { requireAbsolutePath } from '../hub/validators'
import type { SharedConnections } from '../machines/shared-connections'

export function fileRequests(connections: SharedConnections): RequestHandlers<typeof fileChannels> {
  const clientOf = ({ page }: Caller) => connections.forWindow(page).client

  return {
    statPath: (from, path) => clientOf(from).statPath(requireAbsolutePath(path)),
    listDirectory: (from, path) => clientOf(from).listDirectory(path === '' ? '' : requireAbsolutePath(path)),
    createDirectory: (from, path) => clientOf(from).createDirectory(requireAbsolutePath(path)),
    openPathInDefaultApplication: (_from, path) => openFile(requireAbsolutePath(path)),
  }
}
