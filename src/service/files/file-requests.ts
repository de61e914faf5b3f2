/*
 * Maps what clients ask about files to the functions that do the work, and wraps their results in
 * the fields of the answers. Paths pass through `atPath` or `cleanPath` first, except those for
 * watching, which go to `watches` as they came. Searching and changing entries load their modules
 * on first use. The drafts, saves and watches are handed in, so successive requests share their
 * state.
 */
import { mkdir, realpath, writeFile } from 'node:fs/promises'
import type { RequestHandlers } from '../requests/requests'
import { atPath, cleanPath } from './clean-path'
import { openFile, readFileChunk } from './documents/open-file'
import type { Saves } from './documents/saves'
import type { Drafts } from './drafts'
import { readFileEntry } from './file-entry'
import { listDirectory } from './list-directory'
import type { Watches } from './watches/watches'

// Both carry the programs of their threads.
const changes = () => import('./changes/change-entries')
/**
 * The module is loaded by the first call; later calls get the same one.
 */
const searches = () => import('./search/searches')

export function fileRequests(home: string, watches: Watches, drafts: Drafts, saves: Saves) {
  return {
    async statPath({ path }) {
      const entry = await atPath(path, readFileEntry)
      // The entry describes a link itself, while `resolvedPath` tells where it ends. For a broken
      // link `realpath` fails, and the answer has an empty `resolvedPath` instead of an error.
      return { fileEntry: { ...entry, resolvedPath: await realpath(entry.path).catch(() => '') } }
    },
    async listDirectory({ path }) {
      // An empty path means the home.
      return { directoryListing: await atPath(path || home, listDirectory) }
    },
    async searchFiles({ path, query, includeExcluded }) {
      const { searchFiles } = await searches()
      return { fileSearchResult: await searchFiles(cleanPath(path), query, includeExcluded) }
    },
    async searchCode({ root, word, rules }) {
      const { searchCode } = await searches()
      return { codeSearchResult: await searchCode(cleanPath(root), word, rules) }
    },

    async openFile({ path, maxBytes }) {
      return { fileContent: await atPath(path, file => openFile(file, maxBytes)) }
    },
    async readFileChunk({ path, revision, offset, maxBytes }) {
      return { fileChunk: await atPath(path, file => readFileChunk(file, revision, offset, maxBytes)) }
    },
    async saveFile({ path, baseRevision, content, confirmationToken }) {
      // A conflict is an ordinary result, not an error. It carries a token, and the client sends
      // that back as `confirmationToken` to overwrite the state it was told of.
      const save = (file: string) => saves.save(file, baseRevision, content, confirmationToken)
      return { saveFileResult: await atPath(path, save) }
    },

    // With `wx` an existing file is refused; the default flag would empty it.
    createFile: ({ path }) => atPath(path, file => writeFile(file, '', { flag: 'wx' })),
    // Not recursive, so that an existing folder is an error and a missing parent is not made up.
    createDirectory: ({ path }) => atPath(path, folder => mkdir(folder)),
    async moveFile({ sourcePath, destinationPath, waitsForCopy }) {
      const { moveEntry } = await changes()
      await moveEntry(cleanPath(sourcePath), cleanPath(destinationPath), waitsForCopy, drafts)
    },
    async copyFile({ sourcePath, destinationPath }) {
      const { copyEntry } = await changes()
      await copyEntry(cleanPath(sourcePath), cleanPath(destinationPath), drafts)
    },
    async deleteFile({ path }) {
      const { deleteEntry } = await changes()
      await atPath(path, entry => deleteEntry(entry, home))
    },

    watchFile: ({ path }, { connection }) => watches.begin(connection, 'file', path),
    unwatchFile: ({ path }, { connection }) => watches.end(connection, 'file', path),
    watchDirectory: ({ path }, { connection }) => watches.begin(connection, 'folder', path),
    unwatchDirectory: ({ path }, { connection }) => watches.end(connection, 'folder', path),
  } satisfies Partial<RequestHandlers>
}
