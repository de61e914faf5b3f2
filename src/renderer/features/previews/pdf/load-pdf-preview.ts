import type { PdfPreview } from './pdf-preview'
import { readyPdfProcess } from './ready-process'

/** Its code and a process for the document take their time, and need not wait until the file is read. */
export function loadPdfPreview(): Promise<{ PdfPreview: typeof PdfPreview }> {
  readyPdfProcess()
  return import('./pdf-preview')
}
