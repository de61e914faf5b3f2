import type { FileContent } from '../../../domain/files/file-records'
import type { OpenDocument } from '../../../domain/files/open-documents'
import { newOpenDocument } from './new-open-document'

export interface ReopenedDocuments {
  opened: OpenDocument[]
  missingPaths: string[]
}

/**
 * Opens the documents that a stored layout names and that are not open yet. Any failure other than a file that is
 * gone fails the whole call, so that the layout is not stored without documents that still exist.
 */
export async function reopenLayoutDocuments(
  paths: readonly string[],
  documents: readonly OpenDocument[],
  openFile: (path: string) => Promise<FileContent>,
  isMissing: (path: string) => Promise<boolean>,
): Promise<ReopenedDocuments> {
  const openPaths = new Set(documents.map(({ file }) => file.logicalPath))
  const closedPaths = paths.filter(path => !openPaths.has(path))
  const files = await Promise.all(
    closedPaths.map(async path => {
      try {
        return await openFile(path)
      } catch (failure) {
        if (await isMissing(path)) return undefined
        throw failure
      }
    }),
  )
  return {
    opened: files.filter(file => file !== undefined).map(newOpenDocument),
    missingPaths: closedPaths.filter((_, index) => !files[index]),
  }
}
