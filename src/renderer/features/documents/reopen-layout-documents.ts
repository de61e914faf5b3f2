import type { FileContent } from '../../../domain/files/file-records'
import type { OpenDocument } from '../../../domain/files/open-documents'
import { newOpenDocument } from './new-open-document'
import { unreadDocument } from './unread-file'

interface ReopenedDocuments {
  opened: OpenDocument[]
  missingPaths: string[]
}

/**
 * Opens the documents that a stored layout names and that are not open yet. One that is there but cannot be read keeps
 * its place. When the machine cannot be asked, the whole call fails, so that the layout is not stored without documents
 * that still exist.
 */
export async function reopenLayoutDocuments(
  paths: readonly string[],
  documents: readonly OpenDocument[],
  openFile: (path: string) => Promise<FileContent>,
  isMissing: (path: string) => Promise<boolean>,
): Promise<ReopenedDocuments> {
  const openPaths = new Set(documents.map(({ file }) => file.logicalPath))
  const closedPaths = paths.filter(path => !openPaths.has(path))
  const reopened = await Promise.all(
    closedPaths.map(async path => {
      try {
        return newOpenDocument(await openFile(path))
      } catch (failure) {
        return (await isMissing(path)) ? undefined : unreadDocument(path, failure)
      }
    }),
  )
  return {
    opened: reopened.filter(document => document !== undefined),
    missingPaths: closedPaths.filter((_, index) => !reopened[index]),
  }
}
