/*
 * Builds a document as just read: decoded text, nothing unsaved, and a `memoryKey` object of its
 * own.
 */
import type { FileContent } from '../../../domain/files/file-records'
import type { OpenDocument } from '../../../domain/files/open-documents'
import { decodeFileText } from './file-text'

export function newOpenDocument(file: FileContent): OpenDocument {
  return { file, text: decodeFileText(file), dirty: false, memoryKey: {} }
}
