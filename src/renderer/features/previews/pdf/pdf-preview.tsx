/*
 * Shows a PDF with a toolbar for page and zoom, a find bar and the scrolling pages. The outer
 * component chooses between a failure and the pages; the inner one hands its two elements to
 * `openPdf`, which fills them outside React. Page, scale and failures come back through callbacks
 * into state, while the buttons act on the viewer directly and learn the result the same way.
 */
import { Minus, MoveHorizontal, Plus } from 'lucide-react'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { errorMessage } from '../../../../domain/error-message'
import type { FileContent } from '../../../../domain/files/file-records'
import { whyNotEditable } from '../../../kit/files/why-not-editable'
import { FindBar } from '../../../kit/find/find-bar'
import { useFindShortcut } from '../../../kit/find/use-find-shortcut'
import { percentText } from '../../../kit/localization/percent-text'
import { useTranslator } from '../../../kit/localization/use-translator'
import { IconButton } from '../../../kit/look/icon-button'
import { type DefaultAppOpener, PreviewFailure } from '../preview-failure'
import { FIT_WIDTH, keepWidthFitted, openPdf, type ShownPdf } from './open-pdf'
import { usePdfFind } from './use-pdf-find'
import './pdf-preview.css'

const ZOOM_STEP = 1.2
/**
 * These bound the zoom buttons only; fitting to the width may go beyond them.
 */
const SMALLEST_SCALE = 0.25
const LARGEST_SCALE = 6

export function PdfPreview({ file, ...opener }: { file: FileContent } & DefaultAppOpener) {
  const { t } = useTranslator()
  const { content, revision, size } = file
  // Kept with its revision, so that a failure of one revision does not hide the next.
  const [failed, setFailed] = useState<{ revision: string; error: string }>()

  // The service sends no content of a file that is too large.
  if (content.length === 0 && size !== '0')
    return <PreviewFailure {...opener}>{whyNotEditable(file)}</PreviewFailure>
  if (failed?.revision === revision)
    return <PreviewFailure {...opener}>{t('files.pdf.failed', { error: failed.error })}</PreviewFailure>
  // The key makes a new revision start over with fresh elements, page and zoom, and closes the
  // document before it.
  return (
    <PdfPages
      key={revision}
      content={content}
      onFailure={failure => setFailed({ revision, error: errorMessage(failure) })}
    />
  )
}

interface PdfPagesProps {
  content: Uint8Array
  onFailure: (failure: unknown) => void
}

/** The pages of a document below one another. */
function PdfPages({ content, onFailure }: PdfPagesProps) {
  const { t } = useTranslator()
  const surface = useRef<HTMLDivElement>(null)
  const scroller = useRef<HTMLDivElement>(null)
  const pages = useRef<HTMLDivElement>(null)
  // Undefined until the document is open, which keeps the buttons disabled. After a restart of the
  // process it is set again, with the same viewer and bus.
  const [pdf, setPdf] = useState<ShownPdf>()
  const [page, setPage] = useState(1)
  const [zoom, setZoom] = useState({ scale: 1, isFitWidth: true })
  const search = usePdfFind(pdf?.bus)
  const focusRequest = useFindShortcut(surface, search)

  // The parent passes a new function on each render. As a dependency of the effect below, it would
  // open the document anew each time.
  const fail = useEffectEvent(onFailure)

  // `openPdf` returns its own ending, which serves as the cleanup: it runs when the content
  // changes or the component goes, also after a failure has replaced the pages.
  useEffect(
    () =>
      openPdf(content, scroller.current!, pages.current!, {
        onShown: setPdf,
        onPage: setPage,
        onScale: (scale, isFitWidth) => setZoom({ scale, isFitWidth }),
        onFailure: failure => fail(failure),
      }),
    [content],
  )

  useEffect(() => {
    if (!pdf) return
    const { viewer } = pdf
    // Follows the width only while the pages are fitted to it, and leaves a chosen scale alone. It
    // also fits pages that were opened out of sight, once they get a width.
    const sizes = new ResizeObserver(() => keepWidthFitted(viewer))
    sizes.observe(scroller.current!)
    return () => sizes.disconnect()
  }, [pdf])

  // Steps multiply, so one in and one out cancel each other, except at the limits: from 5.5, a
  // step in would give 6.6 and ends at 6. The state is not set here; the viewer reports its new
  // scale through `onScale`.
  const zoomBy = (factor: number) => {
    if (pdf) {
      const scale = pdf.viewer.currentScale * factor
      pdf.viewer.currentScale = Math.min(LARGEST_SCALE, Math.max(SMALLEST_SCALE, scale))
    }
  }
  const fitWidth = () => {
    if (pdf) pdf.viewer.currentScaleValue = FIT_WIDTH
  }

  return (
    <div ref={surface} className="pdf-preview">
      <div className="pdf-toolbar">
        <span className="pdf-page-status">
          {pdf ? t('files.pdf.page', { page, count: pdf.pageCount }) : t('files.pdf.loading')}
        </span>
        <IconButton label={t('files.image.zoomOut')} disabled={!pdf} onClick={() => zoomBy(1 / ZOOM_STEP)}>
          <Minus />
        </IconButton>
        <span className="pdf-zoom-value">{percentText(zoom.scale)}</span>
        <IconButton label={t('files.image.zoomIn')} disabled={!pdf} onClick={() => zoomBy(ZOOM_STEP)}>
          <Plus />
        </IconButton>
        <IconButton
          label={t('files.pdf.fitWidth')}
          disabled={!pdf}
          aria-pressed={zoom.isFitWidth}
          onClick={fitWidth}
        >
          <MoveHorizontal />
        </IconButton>
      </div>
      <FindBar search={search} focusRequest={focusRequest} label={t('files.pdf.find')} />
      <div className="pdf-viewport">
        {/* biome-ignore lint/a11y/useSemanticElements: the viewer takes nothing but a div */}
        <div
          ref={scroller}
          className="pdf-scroller"
          role="region"
          // biome-ignore lint/a11y/noNoninteractiveTabindex: the keys scroll it
          tabIndex={0}
          aria-label={t('files.pdf.document')}
        >
          <div ref={pages} className="pdfViewer" />
        </div>
      </div>
    </div>
  )
}
