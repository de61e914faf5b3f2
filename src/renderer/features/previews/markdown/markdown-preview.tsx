/*
 * Splits a Markdown text into parts, has them read, and draws each reading in its own place on one
 * scrolling page. Links and pictures inside the parts get the path, the callbacks and the footnote
 * numbers through a context. The find bar searches the same rendered page, and a location with a
 * heading scrolls it.
 */
import { useEffect, useMemo, useRef } from 'react'
import type { SourceLocation } from '../../../../domain/documents/source-location'
import { markdownParts } from '../../../../domain/previews/markdown-parts'
import { FindBar } from '../../../kit/find/find-bar'
import { useTranslator } from '../../../kit/localization/use-translator'
import { MarkdownPart } from '../../../kit/markdown/markdown-part'
import { useReadings } from '../../../kit/markdown/use-readings'
import { DOCUMENT_ELEMENTS, FOOTNOTE_ELEMENTS, PART_ELEMENTS, showHeading } from './document-elements'
import { MarkdownDocument } from './markdown-document'
import { useDocumentFind } from './use-document-find'
import './markdown-preview.css'

interface MarkdownPreviewProps {
  text: string
  documentPath: string
  isVisible: boolean
  location: SourceLocation | null
  onOpenPath: (path: string, location?: SourceLocation) => void
  onError: (failure: unknown) => void
}

/** A document as its writer meant it, with links and images that lead to its neighbours. */
export function MarkdownPreview({
  text,
  documentPath,
  isVisible,
  location,
  onOpenPath,
  onError,
}: MarkdownPreviewProps) {
  const { t } = useTranslator()
  const rendered = useRef<HTMLDivElement>(null)
  const { parts, footnotes } = useMemo(() => markdownParts(text), [text])
  const readings = useReadings(parts, isVisible)
  const { search, focusRequest } = useDocumentFind(rendered, readings)
  const context = useMemo(() => {
    // Labels "a" and "b" give "user-content-fn-a" → 1 and "user-content-fn-b" → 2, the ids by
    // which links look up their number.
    const numbers = new Map(footnotes.map((label, index) => [`user-content-fn-${label}`, index + 1]))
    // Made anew when a dependency changes, with an empty tally of picture sizes. Callbacks that
    // change at each render would lose the tally and redraw every link and picture.
    return { documentPath, onOpenPath, onError, footnotes: numbers, pictureSizes: new Map() }
  }, [documentPath, onOpenPath, onError, footnotes])
  const elementsOf = (index: number) => {
    if (footnotes.length === 0) return DOCUMENT_ELEMENTS
    // With footnotes and three parts, parts 0 and 1 leave out their footnote sections and part 2
    // shows them.
    return index < parts.length - 1 ? PART_ELEMENTS : FOOTNOTE_ELEMENTS
  }

  // Follows the identity of the location: a new object with the same heading scrolls again,
  // another render with the same object does not.
  useEffect(() => {
    if (location && 'heading' in location) showHeading(rendered.current!, location.heading)
  }, [location])

  return (
    <div className="markdown-preview">
      <FindBar search={search} focusRequest={focusRequest} label={t('files.document.find')} />
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: the keys scroll it */}
      <div ref={rendered} className="markdown-page" tabIndex={0}>
        <MarkdownDocument value={context}>
          {readings.map((reading, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a part is known by its place
            <MarkdownPart key={index} reading={reading} elements={elementsOf(index)} />
          ))}
        </MarkdownDocument>
      </div>
    </div>
  )
}
