import { useEffect, useMemo, useReducer, useState } from 'react'
import type { Components } from 'react-markdown'
import { useTranslator } from '../../../kit/localization/use-translator'
import type { MarkdownProps } from '../../../kit/markdown/formatted-markdown'
import { Markdown } from '../../../kit/markdown/markdown'
import { needsTrial, type Trial, tryTexts } from './try-texts'

interface TriedMarkdownProps {
  /** All parts of the document. */
  texts: readonly string[]
  shownCount: number
  isVisible: boolean
  componentsOf: (index: number) => Components
}

/**
 * The time to read a text can grow with the square of its length, and more, and the whole window would wait. So it is read
 * elsewhere first, and shown as it is written when that takes too long.
 */
export function TriedMarkdown({ texts, shownCount, isVisible, componentsOf }: TriedMarkdownProps) {
  const [trials] = useState(() => new Map<string, Trial>())
  const [, redraw] = useReducer((count: number) => count + 1, 0)

  useEffect(() => {
    if (!isVisible) return
    const abort = new AbortController()
    void tryTexts(texts, trials, abort.signal, redraw)
    return () => abort.abort()
  }, [texts, trials, isVisible])

  return texts.slice(0, shownCount).map((text, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: a part is known by its place
    <TriedPart key={index} text={text} trial={trials.get(text)} components={componentsOf(index)} />
  ))
}

function TriedPart({ trial, ...props }: MarkdownProps & { trial: Trial | undefined }) {
  const { t } = useTranslator()
  const { text } = props
  const isShort = useMemo(() => !needsTrial(text), [text])
  if (isShort || trial === 'readable') return <Markdown {...props} />
  if (trial === 'too long') return <p className="empty-note">{t('files.markdown.tooLong')}</p>
  return trial && <pre className="markdown-unread">{text}</pre>
}
