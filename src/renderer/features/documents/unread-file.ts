import { shownErrorMessage } from '../../../domain/error-message'
import type { FileContent } from '../../../domain/files/file-records'
import type { OpenDocument } from '../../../domain/files/open-documents'
import { t } from '../../../locales/i18n'

/** Whether nothing is there. Fails when the shown machine cannot be asked. */
export async function isFileMissing(path: string): Promise<boolean> {
  const { found } = await quilfen.resolveTerminalPath([path], '/', 0)
  return !found
}

/** Why a file could not be read, for its document. Fails with the line, as `isFileMissing` does. */
export async function whyUnread(path: string, failure: unknown): Promise<string> {
  return (await isFileMissing(path)) ? t('files.document.watchedDeleted') : shownErrorMessage(failure)
}

/** Keeps the place of a document whose file is there. It is read when it is shown. */
export function unreadDocument(path: string, error?: string): OpenDocument {
  const file = { ...unreadFile(path, ''), editable: false }
  return { file, text: '', dirty: false, memoryKey: {}, error }
}

/** A version of which nothing else is known. If the disk has another one, a save meets a conflict, and so asks first. */
export function unreadFile(path: string, revision: string): FileContent {
  return {
    logicalPath: path,
    resolvedPath: '',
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
