import type { CodeSearchRule } from '../../domain/files/file-records'
import type { ServiceConnection } from './service-connection'

/** These may walk whole trees of folders, a move when it leads to another disk. */
const FILE_MUTATION_TIMEOUT_MS = 30 * 60_000

/** Everything on files but their transfer in pieces. Paths are absolute paths on the service's machine. */
export function fileOperations(service: ServiceConnection) {
  return {
    statPath: (path: string) => service.read({ statPath: { path } }, 'fileEntry'),
    /** An empty path lists the home folder. */
    listDirectory: (path: string) => service.read({ listDirectory: { path } }, 'directoryListing'),
    searchFiles: (path: string, query: string, includeExcluded: boolean) =>
      service.read({ searchFiles: { path, query, includeExcluded } }, 'fileSearchResult'),
    searchCode: (root: string, word: string, rules: CodeSearchRule[]) =>
      service.read({ searchCode: { root, word, rules } }, 'codeSearchResult'),

    /** The token is that of an earlier answer with a conflict, to write in spite of it. */
    saveFile: (path: string, baseRevision: string, content: Uint8Array, confirmationToken = '') =>
      service.change({ saveFile: { path, baseRevision, content, confirmationToken } }, 'saveFileResult'),
    createFile: (path: string) => service.perform({ createFile: { path } }),
    createDirectory: (path: string) => service.perform({ createDirectory: { path } }),
    moveFile: (sourcePath: string, destinationPath: string) =>
      service.perform(
        { moveFile: { sourcePath, destinationPath, waitsForCopy: true } },
        FILE_MUTATION_TIMEOUT_MS,
      ),
    copyFile: (sourcePath: string, destinationPath: string) =>
      service.perform({ copyFile: { sourcePath, destinationPath } }, FILE_MUTATION_TIMEOUT_MS),
    deleteFile: (path: string) => service.perform({ deleteFile: { path } }, FILE_MUTATION_TIMEOUT_MS),

    watchFile: (path: string) => service.perform({ watchFile: { path } }),
    unwatchFile: (path: string) => service.perform({ unwatchFile: { path } }),
    watchDirectory: (path: string) => service.perform({ watchDirectory: { path } }),
    unwatchDirectory: (path: string) => service.perform({ unwatchDirectory: { path } }),
  }
}
