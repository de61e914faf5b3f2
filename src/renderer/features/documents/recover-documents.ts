import type { DocumentRecoveryEntry } from '../../../domain/documents/document-recovery'
import type { FileContent } from '../../../domain/files/file-records'
import type { OpenDocument } from '../../../domain/files/open-documents'
import { holdsText } from './file-text'
import { newOpenDocument } from './new-open-document'
import { unreadFile, whyUnread } from './unread-file'

/** The documents whose unsaved text the journal holds. */
export async function recoverDocuments(scope: string): Promise<OpenDocument[]> {
  const entries = await quilfen.listDocumentRecoveries(scope)
  return Promise.all(entries.map(recoverDocument))
}

async function recoverDocument({ path, text, baseRevision }: DocumentRecoveryEntry): Promise<OpenDocument> {
  const unsaved = { text, dirty: true, memoryKey: {} }
  let file: FileContent
  try {
    file = await quilfen.openFile(path)
  } catch (failure) {
    // Whatever is typed into that file next would take the place of a text that is not open.
    const error = await whyUnread(path, failure)
    return { ...unsaved, file: unreadFile(path, baseRevision), error }
  }
  if (file.revision === baseRevision) return { ...unsaved, file }
  // The crash came between the save and the journal's next write.
  if (holdsText(file, text)) return newOpenDocument(file)
  const { hasUtf8Bom, lineEnding } = file
  return {
    ...unsaved,
    file: { ...unreadFile(path, baseRevision), hasUtf8Bom, lineEnding },
    outsideVersion: file,
  }
}
