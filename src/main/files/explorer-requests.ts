/*
 * Checks what explorer pages send, captures the connection of the machine that the window shows,
 * and hands the work to batches, downloads or drags. The capture ties long work to one machine
 * although the window may move on. Running batches are shared with the caller of this function,
 * while the paths of the latest drag are held here.
 */
import { asOne } from '../../domain/as-one'
import type { explorerChannels } from '../../domain/channels/explorer-channels'
import { type FileOperation, removesFilePath } from '../../domain/files/file-operations'
import { distinctFilePaths, isRootPath } from '../../domain/files/paths'
import { fieldsOf } from '../../domain/plain-record'
import { moveToTrash } from '../../shell/trash'
import type { RequestHandlers } from '../hub/answer-requests'
import { requireAbsolutePath, requireFilePath, requireId, requireOneOf, requireText } from '../hub/validators'
import type { SharedConnections } from '../machines/shared-connections'
import { captureConnection } from './captured-connection'
import { revealLocalPath } from './local-paths'
import { runFileOperations } from './run-file-operations'
import type { RunningBatches } from './running-batches'
import { copyForDrag } from './transfers/copy-for-drag'
import { downloadSelection } from './transfers/download-selection'

const LARGEST_BATCH = 100_000
const KINDS = ['move', 'copy', 'delete', 'trash', 'create-file', 'create-directory'] as const

export function explorerRequests(
  connections: SharedConnections,
  draggedFiles: string,
  batches: RunningBatches,
): RequestHandlers<typeof explorerChannels> {
  // One drag is held for all windows together, and each new one replaces it.
  let dragged: { id: string; machineId: string; paths: readonly string[] } = {
    id: '',
    machineId: '',
    paths: [],
  }

  return {
    runFileOperations: (from, batchId, list) => {
      const { windowId, window } = from
      const id = requireText(batchId, 1, 100, 'Invalid file operations.')
      // An id that is still running is refused, as canceling goes by id.
      if (!isBatch(list) || batches.has(id)) throw new Error('Invalid file operations.')
      // The whole list is checked before anything runs, so a malformed last operation leaves the
      // disk untouched.
      const operations = list.map(requireOperation)
      const { client, remote } = captureConnection(connections, from)
      if (remote && operations.some(({ kind }) => kind === 'trash')) {
        throw new Error('Remote machines have no Trash.')
      }
      return batches.run(id, windowId, signal => {
        const cancel = () => batches.cancel(id, windowId)
        // A page that closes or reloads can no longer follow its batch, so either event cancels
        // it. Both listeners go once the run settles.
        const stop = asOne(window.closed(cancel), window.loaded(cancel))
        return runFileOperations(client, operations, signal, moveToTrash).finally(stop)
      })
    },
    cancelFileOperations: ({ windowId }, id) => {
      if (typeof id === 'string') batches.cancel(id, windowId)
    },
    downloadFilesToLocal: (from, paths) => {
      const selected = requireSelection(paths)
      return downloadSelection(from, captureConnection(connections, from), selected, batches)
    },
    prepareFilesDrag: async (from, paths) => {
      const selected = requireSelection(paths)
      const connection = captureConnection(connections, from)
      if (!connection.remote) throw new Error('Local entries are dragged directly.')
      const copies = await copyForDrag(draggedFiles, from.windowId, connection, selected, batches)
      // Copying takes time. If the window has left the machine meanwhile, the finished copies are
      // not handed to it.
      if (!connection.isCurrent()) throw new Error('The active machine changed. Drag the files again.')
      return copies
    },
    holdDraggedPaths: ({ machineId }, id, paths) => {
      if (!Array.isArray(paths)) throw new Error('Invalid file path.')
      // The checks run before the assignment, so an invalid request leaves the earlier drag in
      // place.
      dragged = { id: requireId(id, 'drag'), machineId, paths: paths.map(requireFilePath) }
    },
    // The same path on another machine names another entry, so a mismatch gives an empty list and
    // no error. Reading does not clear the drag, which can be read again.
    readDraggedPaths: ({ machineId }, id) =>
      dragged.id === id && dragged.machineId === machineId ? dragged.paths : [],
    revealPathInFinder: (from, path) => {
      const revealed = requireAbsolutePath(path)
      if (captureConnection(connections, from).remote) {
        throw new Error('Open in Finder is only available for local files.')
      }
      return revealLocalPath(revealed, from.window)
    },
  }
}

/**
 * Both ends count: 1 and 100,000 entries pass, 0 and 100,001 do not.
 */
function isBatch(value: unknown): value is unknown[] {
  return Array.isArray(value) && value.length > 0 && value.length <= LARGEST_BATCH
}

function requireSelection(paths: unknown): string[] {
  if (!isBatch(paths)) throw new Error(`Select between 1 and ${LARGEST_BATCH} entries.`)
  return distinctFilePaths(paths.map(requireFilePath))
}

/**
 * Builds a new record from the checked fields, so anything else the page sent is dropped. A
 * destination is read only for a move or a copy.
 */
function requireOperation(value: unknown): FileOperation {
  const fields = fieldsOf(value)
  const kind = requireOneOf(fields.kind, KINDS, 'Invalid file operation.')
  const path = requireFilePath(fields.path)
  if (kind === 'move' || kind === 'copy')
    return { kind, path, destination: requireFilePath(fields.destination) }
  // Moves and copies have returned above; this keeps a removal from taking the root itself.
  if (removesFilePath(kind) && isRootPath(path)) throw new Error('Invalid file operation.')
  return { kind, path }
}
