import { useMemo, useRef } from 'react'
import { FindBar } from '../../../kit/find/find-bar'
import { useTranslator } from '../../../kit/localization/use-translator'
import { Markdown } from '../../../kit/markdown/markdown'
import { DOCUMENT_ELEMENTS } from './document-elements'
import { MarkdownDocument } from './markdown-document'
import { useDocumentFind } from './use-document-find'
import './markdown-preview.css'

interface MarkdownPreviewProps {
  text: string
  documentPath: string
  onOpenPath: (path: string) => void
  onError: (failure: unknown) => void
}

/** A document as its writer meant it, with links and images that lead to its neighbours. */
export function MarkdownPreview({ text, documentPath, onOpenPath, onError }: MarkdownPreviewProps) {
  const { t } = useTranslator()
  const rendered = useRef<HTMLDivElement>(null)
  const { search, focusRequest } = useDocumentFind(rendered, text)
  const context = useMemo(() => ({ documentPath, onOpenPath, onError }), [documentPath, onOpenPath, onError])

  return (
    <div className="markdown-preview">
      <FindBar search={search} focusRequest={focusRequest} label={t('files.document.find')} />
      <div ref={rendered} className="markdown-page">
        <MarkdownDocument value={context}>
          <Markdown text={text} components={DOCUMENT_ELEMENTS} />
        </MarkdownDocument>
      </div>
    </div>
  )
}
