import { useEffect, useMemo, useRef, useState } from 'react'
import { markdownParts } from '../../../../domain/previews/markdown-parts'
import { FindBar } from '../../../kit/find/find-bar'
import { nextTask } from '../../../kit/find/search-slicer'
import { useTranslator } from '../../../kit/localization/use-translator'
import { DOCUMENT_ELEMENTS, FOOTNOTE_ELEMENTS, PART_ELEMENTS } from './document-elements'
import { MarkdownDocument } from './markdown-document'
import { TriedMarkdown } from './tried-markdown'
import { useDocumentFind } from './use-document-find'
import './markdown-preview.css'

interface MarkdownPreviewProps {
  text: string
  documentPath: string
  isVisible: boolean
  onOpenPath: (path: string) => void
  onError: (failure: unknown) => void
}

/** A document as its writer meant it, with links and images that lead to its neighbours. */
export function MarkdownPreview({
  text,
  documentPath,
  isVisible,
  onOpenPath,
  onError,
}: MarkdownPreviewProps) {
  const { t } = useTranslator()
  const rendered = useRef<HTMLDivElement>(null)
  const { parts, footnotes } = useMemo(() => markdownParts(text), [text])
  const shownCount = useCountUp(parts.length, isVisible)
  const { search, focusRequest } = useDocumentFind(rendered, `${shownCount} ${text}`)
  const context = useMemo(() => {
    const numbers = new Map(footnotes.map((label, index) => [`user-content-fn-${label}`, index + 1]))
    return { documentPath, onOpenPath, onError, footnotes: numbers, pictureSizes: new Map() }
  }, [documentPath, onOpenPath, onError, footnotes])
  const elementsOf = (index: number) => {
    if (footnotes.length === 0) return DOCUMENT_ELEMENTS
    return index < parts.length - 1 ? PART_ELEMENTS : FOOTNOTE_ELEMENTS
  }

  return (
    <div className="markdown-preview">
      <FindBar search={search} focusRequest={focusRequest} label={t('files.document.find')} />
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: the keys scroll it */}
      <div ref={rendered} className="markdown-page" tabIndex={0}>
        <MarkdownDocument value={context}>
          <TriedMarkdown
            texts={parts}
            shownCount={shownCount}
            isVisible={isVisible}
            componentsOf={elementsOf}
          />
        </MarkdownDocument>
      </div>
    </div>
  )
}

/** Grows by one in each task until it has reached the number, so that a long document holds nothing up. */
function useCountUp(most: number, isVisible: boolean): number {
  const [count, setCount] = useState(1)

  useEffect(() => {
    if (count >= most || !isVisible) return
    let isWanted = true
    void nextTask().then(() => isWanted && setCount(count + 1))
    return () => {
      isWanted = false
    }
  }, [count, most, isVisible])

  return Math.min(count, most)
}
