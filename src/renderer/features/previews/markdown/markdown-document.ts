import { createContext } from 'react'

interface MarkdownDocumentContext {
  documentPath: string
  onOpenPath: (path: string) => void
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
