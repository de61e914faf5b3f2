/*
 * Answers a page's requests to download, upload, open and cancel. Each handler checks what the
 * page sent and takes hold of the connection before it waits for anything, then hands the work on.
 * Transfers run as batches under an id and a window, by which `cancelFileTransfer` finds them.
 */
import { randomUUID } from 'node:crypto'
import type { transferChannels } from '../../../domain/channels/transfer-channels'
import type { Asker, RequestHandlers } from '../../hub/answer-requests'
import { requireAbsolutePath, requireId, requireLocalUploadPaths } from '../../hub/validators'
import type { SharedConnections } from '../../machines/shared-connections'
import { captureConnection } from '../captured-connection'
import { openLocalPath } from '../local-paths'
import type { RunningBatches } from '../running-batches'
import { saveRemoteFile } from './download-file'
import { materializeRemoteFile } from './materialize-remote-file'
import type { OpenedFileCache } from './opened-file-cache'
import { tellRescue } from './tell-rescue'
import { chooseUploads, uploadLocalFiles } from './upload-files'

const UPLOAD_REFUSAL = 'Upload from Local is only available for remote directories.'

export function transferRequests(
  connections: SharedConnections,
  cache: OpenedFileCache,
  rescuedAtStart: Promise<string[]>,
  batches: RunningBatches,
): RequestHandlers<typeof transferChannels> {
  // Throws at once instead of rejecting. `answerRequests` calls handlers inside an async `try`, so
  // the page sees no difference.
  const captureRemote = (from: Asker, refusal: string) => {
    const connection = captureConnection(connections, from)
    if (!connection.remote) throw new Error(refusal)
    return connection
  }

  return {
    downloadFileToLocal: (from, path) => {
      const source = requireAbsolutePath(path)
      const connection = captureRemote(from, 'Download to Local is only available for remote files.')
      return saveRemoteFile(from, connection, source, batches)
    },
    uploadFilesFromLocal: async (from, remoteFolder) => {
      const folder = requireAbsolutePath(remoteFolder)
      // Taken before the dialog opens: the files go to the machine that was asked for, whatever
      // the window shows by the time they are chosen.
      const connection = captureRemote(from, UPLOAD_REFUSAL)
      const paths = await chooseUploads(from.window)
      // Choosing nothing counts as canceled. No connection is opened and no card appears.
      if (paths.length === 0) return { canceled: true, uploadedPaths: [] }
      return uploadLocalFiles(from.windowId, connection, folder, paths, batches)
    },
    uploadLocalFiles: (from, remoteFolder, paths) => {
      const folder = requireAbsolutePath(remoteFolder)
      const connection = captureRemote(from, UPLOAD_REFUSAL)
      return uploadLocalFiles(from.windowId, connection, folder, requireLocalUploadPaths(paths), batches)
    },
    cancelFileTransfer: ({ windowId }, id) => batches.cancel(requireId(id, 'transferId'), windowId),

    openPathInDefaultApplication: (from, path) => {
      const { windowId, window } = from
      const opened = requireAbsolutePath(path)
      const connection = captureConnection(connections, from)
      return openLocalPath(opened, window, async () => {
        // A file of this computer is opened where it lies. A remote one is first copied into the
        // cache.
        if (!connection.remote) return opened
        // The batch and the copying share this id, so a cancel that names it reaches this work.
        const id = randomUUID()
        return batches.run(id, windowId, signal =>
          materializeRemoteFile(
            { windowId, connection, path: opened, id, signal },
            cache,
            tellRescue(windowId),
          ),
        )
      })
    },
    clearOpenedFileCache: ({ windowId }) => cache.clear(tellRescue(windowId)),
    // Empties the shared list: the first to ask gets every path, and later ones get an empty list.
    takeRescuedCopies: async () => (await rescuedAtStart).splice(0),
  }
}
