import type { FileContent } from '../../../domain/files/file-records'
import type { OpenDocument } from '../../../domain/files/open-documents'

const BYTE_ORDER_MARK_LENGTH = 3

export function newOpenDocument(file: FileContent): OpenDocument {
  return { file, text: isText(file) ? textOf(file) : '', dirty: false }
}

function isText({ editable, contentType }: FileContent): boolean {
  return editable || contentType.startsWith('text/') || ['markdown', 'json', 'csv'].includes(contentType)
}

function textOf({ content, hasUtf8Bom }: FileContent): string {
  const text = hasUtf8Bom ? content.subarray(BYTE_ORDER_MARK_LENGTH) : content
  return new TextDecoder('utf-8', { ignoreBOM: true }).decode(text)
}
