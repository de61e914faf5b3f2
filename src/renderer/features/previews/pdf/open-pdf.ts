// The viewer's components expect the renderer to be there.
import { AnnotationEditorType, getDocument, OutputScale, PDFWorker } from 'pdfjs-dist'
import PdfWorker from 'pdfjs-dist/build/pdf.worker.mjs?worker'
import { EventBus, PDFFindController, PDFLinkService, PDFViewer } from 'pdfjs-dist/web/pdf_viewer.mjs'
import { t } from '../../../../locales/i18n'
import { PdfResourceFactory } from './pdf-resources'
import './pdf-viewer-styles'

export const FIT_WIDTH = 'page-width'

/** The viewer makes all of them at once, as many as the document claims to have. */
const MOST_PAGES = 20_000

export interface ShownPdf {
  viewer: PDFViewer
  bus: EventBus
  pageCount: number
}

interface PdfListeners {
  onShown(pdf: ShownPdf): void
  onPage(number: number): void
  onScale(scale: number, isFitWidth: boolean): void
  onFailure(failure: unknown): void
}

/** Shows a document in the two elements, and returns how to end that together with its worker. */
export function openPdf(
  content: Uint8Array,
  scroller: HTMLDivElement,
  pages: HTMLDivElement,
  { onShown, onPage, onScale, onFailure }: PdfListeners,
): () => void {
  // The renderer does not know the application's own scale, and its pages would be magnified.
  Object.defineProperty(OutputScale, 'pixelRatio', {
    get: () => devicePixelRatio * document.body.currentCSSZoom,
    configurable: true,
  })
  const bus = new EventBus()
  const linkService = new PDFLinkService({ eventBus: bus })
  linkService.externalLinkEnabled = false
  const viewer = new PDFViewer({
    container: scroller,
    viewer: pages,
    eventBus: bus,
    linkService,
    findController: new PDFFindController({ eventBus: bus, linkService }),
    removePageBorders: true,
    annotationEditorMode: AnnotationEditorType.DISABLE,
  })
  linkService.setViewer(viewer)
  bus.on('pagesinit', () => keepWidthFitted(viewer))
  bus.on('pagechanging', ({ pageNumber }: { pageNumber: number }) => onPage(pageNumber))
  bus.on('scalechanging', ({ scale, presetValue }: { scale: number; presetValue?: string }) =>
    onScale(scale, presetValue === FIT_WIDTH),
  )

  const port = new PdfWorker()
  const worker = new PDFWorker({ port: port as never })
  const loading = getDocument({
    // The worker takes what it is given.
    data: content.slice(),
    worker,
    BinaryDataFactory: PdfResourceFactory,
    useWorkerFetch: false,
    useWasm: false,
    wasmUrl: './',
    isEvalSupported: false,
    enableXfa: false,
    verbosity: 0,
  })
  let isOpen = true
  loading.promise.then(
    document => {
      if (!isOpen) return
      if (document.numPages > MOST_PAGES) return onFailure(new Error(t('files.pdf.tooManyPages')))
      viewer.setDocument(document)
      linkService.setDocument(document)
      onShown({ viewer, bus, pageCount: document.numPages })
    },
    failure => isOpen && onFailure(failure),
  )

  return () => {
    isOpen = false
    viewer.setDocument(null as never)
    linkService.setDocument(null)
    void loading.destroy().finally(() => {
      worker.destroy()
      port.terminate()
    })
  }
}

/**
 * Fits the pages to the width, unless the user has chosen a scale. Out of sight there is no width, and from a scale of
 * nothing the viewer would never find back.
 */
export function keepWidthFitted(viewer: PDFViewer): void {
  const isFitted = !viewer.currentScaleValue || viewer.currentScaleValue === FIT_WIDTH
  if (isFitted && viewer.container.clientWidth > 0) viewer.currentScaleValue = FIT_WIDTH
}
