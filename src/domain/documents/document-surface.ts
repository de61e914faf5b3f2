import {
  isImageContentType,
  isMediaContentType,
  isPdfContent,
  PARQUET_CONTENT_TYPE,
} from '../files/content-type'
import type { DocumentMode, OpenDocument } from '../files/open-documents'

export type DocumentSurface =
  'image' | 'pdf' | 'media' | 'parquet' | 'data' | 'markdown' | 'editor' | 'nothing'

/** What shows the document. Nothing does when it has no text and cannot get any. */
export function documentSurface({ file, text }: OpenDocument, mode: DocumentMode): DocumentSurface {
  const { contentType, editable } = file
  if (isImageContentType(contentType)) return 'image'
  if (isPdfContent(contentType)) return 'pdf'
  if (isMediaContentType(contentType)) return 'media'
  if (contentType === PARQUET_CONTENT_TYPE) return 'parquet'
  if (!editable && text === '') return 'nothing'
  if (mode === 'source' || !hasPreview(contentType)) return 'editor'
  return contentType === 'markdown' ? 'markdown' : 'data'
}

/** Whether the user can choose between the text and a preview of it. */
export function hasPreview(contentType: string): boolean {
  return ['markdown', 'json', 'csv'].includes(contentType)
}
