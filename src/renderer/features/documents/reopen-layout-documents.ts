import { shownErrorMessage } from '../../../domain/error-message'
import type { FileContent } from '../../../domain/files/file-records'
import type { OpenDocument } from '../../../domain/files/open-documents'
import { InTurnByKey } from '../../../domain/in-turn'
import { newOpenDocument } from './new-open-document'
import { unreadDocument } from './unread-file'

const READS_AT_ONCE = 8
/** A machine can name thousands of large files, which would end the window. What is more is read when it is shown. */
const MOST_READ_BYTES = 64 * 1024 * 1024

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
  const reads = new InTurnByKey()
  let readBytes = 0
  const reopen = async (path: string) => {
    if (readBytes > MOST_READ_BYTES) return unreadDocument(path)
    try {
      const file = await openFile(path)
      readBytes += file.content.length
      return newOpenDocument(file)
    } catch (failure) {
      return (await isMissing(path)) ? undefined : unreadDocument(path, shownErrorMessage(failure))
    }
  }
  const reopened = await Promise.all(
    closedPaths.map((path, index) => reads.run(String(index % READS_AT_ONCE), () => reopen(path))),
  )
  return {
    opened: reopened.filter(document => document !== undefined),
    missingPaths: closedPaths.filter((_, index) => !reopened[index]),
  }
}
