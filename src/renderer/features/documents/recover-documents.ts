import type { DocumentRecoveryEntry } from '../../../domain/documents/document-recovery'
import type { FileContent } from '../../../domain/files/file-records'
import type { OpenDocument } from '../../../domain/files/open-documents'
import { t } from '../../../locales/i18n'
import { holdsText } from './file-text'
import { isFileMissing } from './is-file-missing'
import { newOpenDocument } from './new-open-document'

/** The documents whose unsaved text the journal holds. The entry of a file that cannot be read now stays for later. */
export async function recoverDocuments(scope: string): Promise<OpenDocument[]> {
  const entries = await quilfen.listDocumentRecoveries(scope)
  const recovered = await Promise.all(entries.map(recoverDocument))
  return recovered.filter(document => document !== undefined)
}

async function recoverDocument({
  path,
  text,
  baseRevision,
}: DocumentRecoveryEntry): Promise<OpenDocument | undefined> {
  const unsaved = { text, dirty: true, memoryKey: {} }
  const file = await quilfen.openFile(path).catch(() => undefined)
  if (!file) {
    const error = t('files.document.watchedDeleted')
    return (await isFileMissing(path))
      ? { ...unsaved, file: unknownFile(path, baseRevision), error }
      : undefined
  }
  if (file.revision === baseRevision) return { ...unsaved, file }
  // The crash came between the save and the journal's next write.
  if (holdsText(file, text)) return newOpenDocument(file)
  const { hasUtf8Bom, lineEnding } = file
  return {
    ...unsaved,
    file: { ...unknownFile(path, baseRevision), hasUtf8Bom, lineEnding },
    outsideVersion: file,
  }
}

/** A version that the disk no longer has. A save over it meets a conflict, and so asks first. */
function unknownFile(path: string, revision: string): FileContent {
  return {
    logicalPath: path,
    resolvedPath: path,
    revision,
    content: new Uint8Array(),
    contentType: 'text/plain',
    editable: true,
    editableReason: '',
    hasUtf8Bom: false,
    lineEnding: 'LF',
    size: '0',
    modifiedAtUnixMs: '0',
  }
}
