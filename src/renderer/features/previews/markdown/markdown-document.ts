import { createContext } from 'react'
import type { SourceLocation } from '../../../../domain/documents/source-location'

interface MarkdownDocumentContext {
  documentPath: string
  onOpenPath: (path: string, location?: SourceLocation) => void
  onError: (failure: unknown) => void
  /** The numbers of its footnotes by their ids, when it is drawn in parts. */
  footnotes: ReadonlyMap<string, number>
  /** The memory that its pictures take, in pixels, by their addresses. */
  pictureSizes: Map<string, number>
}

/** What links and images need to know of the document in which they stand. */
export const MarkdownDocument = createContext<MarkdownDocumentContext>({
  documentPath: '/',
  onOpenPath() {},
  onError() {},
  footnotes: new Map(),
  pictureSizes: new Map(),
})
