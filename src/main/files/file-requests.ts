/*
 * Checks the arguments of file requests and passes them to the client of the machine that the
 * window shows. The client is looked up anew for each request, so nothing here outlives a change
 * of machine. Watches are the exception to plain forwarding: they are also entered under the
 * window's id in the connection's `uses`, and starting and ending one must build the same key.
 */
import type { fileChannels } from '../../domain/channels/file-channels'
import { isRootPath } from '../../domain/files/paths'
import type { Asker, RequestHandlers } from '../hub/answer-requests'
import {
  requireAbsolutePath,
  requireBoolean,
  requireFilePath,
  requireText,
  requireToken,
} from '../hub/validators'
import { isRemoteKey, type SharedConnections } from '../machines/shared-connections'
import { requireCodeSearch, requireQuery } from './search-arguments'

/**
 * The limit itself is allowed: 16,777,216 bytes pass, one more is refused.
 */
const LARGEST_SAVE_BYTES = 16 * 1024 * 1024

export function fileRequests(connections: SharedConnections): RequestHandlers<typeof fileChannels> {
  const clientOf = (from: Asker) => connections.require(from).client

  /** The windows of a machine share its watches. The last one that needs a watch ends it. */
  const watch = (kind: 'File' | 'Directory') => (from: Asker, path: unknown) => {
    const watched = requireAbsolutePath(path)
    const { client, uses } = connections.require(from)
    // The kind is part of the key, so `File /a` and `Directory /a` are counted apart and ending
    // one leaves the other. The callback keeps the client that began the watch, and so ends it on
    // that same connection.
    uses.begin(`${kind} ${watched}`, from.windowId, () => client[`unwatch${kind}`](watched))
    return client[`watch${kind}`](watched)
  }
  const unwatch = (kind: 'File' | 'Directory') => async (from: Asker, path: unknown) => {
    const watched = requireAbsolutePath(path)
    // A file may be left after its machine has gone.
    await connections.find(from)?.uses.end(`${kind} ${watched}`, from.windowId)
  }

  return {
    statPath: (from, path) => clientOf(from).statPath(requireAbsolutePath(path)),
    listDirectory: (from, path) => clientOf(from).listDirectory(path === '' ? '' : requireAbsolutePath(path)),
    searchFiles: (from, root, query, includeExcluded) => {
      const words = requireQuery(query)
      const searchesAll = requireBoolean(includeExcluded, 'Invalid file search.')
      return clientOf(from).searchFiles(requireFilePath(root), words, searchesAll)
    },
    searchCode: (from, root, word, rules) => {
      const search = requireCodeSearch(word, rules)
      return clientOf(from).searchCode(requireFilePath(root), search.word, search.rules)
    },

    openFile: (from, path, knownRevision) => {
      // The revision may be left out here, while saving gives a missing one no default.
      const revision = requireText(knownRevision ?? '', 0, 256, 'Invalid file revision.')
      return clientOf(from).openFile(requireAbsolutePath(path), revision)
    },
    saveFile: (from, path, baseRevision, content, confirmationToken) => {
      const revision = requireText(baseRevision, 0, 256, 'Invalid file revision.')
      if (!(content instanceof Uint8Array) || content.length > LARGEST_SAVE_BYTES) {
        throw new Error('Invalid file content.')
      }
      // A token is optional, and is checked only when one is given.
      const token = (confirmationToken ?? '') === '' ? '' : requireToken(confirmationToken)
      const saved = requireAbsolutePath(path)
      return clientOf(from).saveFile(saved, revision, content, token)
    },
    createDirectory: (from, path) => clientOf(from).createDirectory(requireAbsolutePath(path)),
    moveFile: (from, sourcePath, destinationPath) =>
      clientOf(from).moveFile(requireAbsolutePath(sourcePath), requireAbsolutePath(destinationPath)),
    deleteFile: (from, path) => {
      const deleted = requireAbsolutePath(path)
      // Refused before the client is asked, so a request to delete the root never leaves this
      // process.
      if (isRootPath(deleted)) throw new Error('Invalid file operation.')
      return clientOf(from).deleteFile(deleted)
    },

    watchFile: watch('File'),
    unwatchFile: unwatch('File'),
    watchDirectory: watch('Directory'),
    unwatchDirectory: unwatch('Directory'),

    createDroppedFileFolder: async from => {
      // Uses `find` so that having no machine and having a local one end in the same message.
      const connection = connections.find(from)
      if (!connection || !isRemoteKey(connection.key)) {
        throw new Error('Dropped files are only uploaded to remote machines.')
      }
      // The answer comes from another machine, so its path is checked like one from a page.
      return requireAbsolutePath(await connection.client.createDroppedFileFolder())
    },
  }
}
