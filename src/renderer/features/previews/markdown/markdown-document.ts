import { createContext } from 'react'

interface MarkdownDocumentContext {
  documentPath: string
  onOpenPath: (path: string) => void
  onError: (failure: unknown) => void
  /** The labels of its footnotes in the order of their numbers, when it is drawn in parts. */
  footnotes: readonly string[]
}

/** What links and images need to know of the document in which they stand. */
export const MarkdownDocument = createContext<MarkdownDocumentContext>({
  documentPath: '/',
  onOpenPath() {},
  onError() {},
  footnotes: [],
})
