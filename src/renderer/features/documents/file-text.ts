import { toLineEnding, withLineFeeds } from '../../../domain/documents/line-endings'
import { isTextType } from '../../../domain/files/content-type'
import type { FileContent } from '../../../domain/files/file-records'

const BYTE_ORDER_MARK = '\ufeff'

/** Empty for a file that is no text. */
export function decodeFileText({ content, contentType, editable, hasUtf8Bom }: FileContent): string {
  if (!editable && !isTextType(contentType)) return ''
  const text = new TextDecoder('utf-8', { ignoreBOM: true }).decode(content)
  return withLineFeeds(hasUtf8Bom ? text.slice(BYTE_ORDER_MARK.length) : text)
}

export function holdsText(file: FileContent, text: string): boolean {
  return file.editable && decodeFileText(file) === text
}

/** With the line ends and the byte-order mark that the file had. */
export function encodeFileText(text: string, { hasUtf8Bom, lineEnding }: FileContent): Uint8Array {
  return new TextEncoder().encode((hasUtf8Bom ? BYTE_ORDER_MARK : '') + toLineEnding(text, lineEnding))
}
