import { memo } from 'react'
import { useTranslator } from '../localization/use-translator'
import { inPieces } from '../look/in-pieces'
import { drawMarkdown, type MarkdownElements } from './draw-markdown'
import type { Reading } from './use-readings'
import './markdown.css'

interface MarkdownPartProps {
  reading: Reading
  elements: MarkdownElements
}

/** One of the parts of a document, which is drawn anew only when it has changed. */
export const MarkdownPart = memo(({ reading: { text, result }, elements }: MarkdownPartProps) => {
  const { t } = useTranslator()
  if (result === 'too long') return <p className="empty-note">{t('files.markdown.tooLong')}</p>
  if (result === 'unreadable') return <pre className="markdown-unread">{inPieces(text)}</pre>
  return <div className="markdown">{drawMarkdown(result, elements)}</div>
})
