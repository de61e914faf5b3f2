// The viewer's components expect the renderer to be there.
import { AnnotationEditorType, OutputScale, type PDFDocumentProxy } from 'pdfjs-dist'
import { EventBus, PDFFindController, PDFLinkService, PDFViewer } from 'pdfjs-dist/web/pdf_viewer.mjs'
import { t } from '../../../../locales/i18n'
import { PageDrawer } from './page-drawer'
import { type PdfProcess, startPdfProcess } from './pdf-process'
import { readyPdfProcess } from './ready-process'
import './pdf-viewer-styles'

export const FIT_WIDTH = 'page-width'

/** The viewer makes all of them at once, as many as the document claims to have. */
const MOST_PAGES = 20_000
const MOST_RESTARTS = 5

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

/** Shows a document in the two elements, and returns how to end that together with its process. */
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
    // It would look for addresses to which no link leads.
    enableAutoLinking: false,
    // A page that comes in parts needs no copy of them.
    minDurationToUpdateCanvas: 0,
  })
  linkService.setViewer(viewer)
  bus.on('pagesinit', () => keepWidthFitted(viewer))
  bus.on('pagechanging', ({ pageNumber }: { pageNumber: number }) => onPage(pageNumber))
  bus.on('scalechanging', ({ scale, presetValue }: { scale: number; presetValue?: string }) =>
    onScale(scale, presetValue === FIT_WIDTH),
  )

  const slowPages = new Set<number>()
  bus.on('pagerendered', ({ pageNumber }: { pageNumber: number }) => {
    if (slowPages.has(pageNumber)) saySlow(viewer.getPageView(pageNumber - 1).div)
  })
  // Earlier it would take the time of what is being shown.
  bus.on('textlayerrendered', readyPdfProcess)

  let process: PdfProcess | undefined
  let restarts = 0
  const start = async () => {
    const started = startPdfProcess(content)
    process = started
    try {
      const document = await started.document
      if (process !== started) return
      if (document.numPages > MOST_PAGES) throw new Error(t('files.pdf.tooManyPages'))
      drawElsewhere(document, new PageDrawer(started.port, slowPages, restart))
      viewer.setDocument(document)
      linkService.setDocument(document)
      onShown({ viewer, bus, pageCount: document.numPages })
    } catch (failure) {
      if (process === started) onFailure(failure)
      readyPdfProcess()
    }
  }
  const end = () => {
    viewer.setDocument(null as never)
    linkService.setDocument(null)
    process?.end()
    process = undefined
  }
  /** At the same place, without the page that has kept the process. */
  const restart = () => {
    const { scrollLeft, scrollTop } = scroller
    const { currentScaleValue } = viewer
    end()
    restarts++
    if (restarts > MOST_RESTARTS) return onFailure(new Error(t('files.pdf.tooSlow')))
    const goBack = () => {
      viewer.currentScaleValue = currentScaleValue
      scroller.scrollTo(scrollLeft, scrollTop)
    }
    bus.on('pagesinit', goBack, { once: true })
    void start()
  }

  void start()
  return end
}

/** What a page costs to draw, the window need not pay. */
function drawElsewhere(document: PDFDocumentProxy, drawer: PageDrawer): void {
  const getPage = document.getPage.bind(document)
  document.getPage = async number => {
    const page = await getPage(number)
    page.render = parameters => drawer.render(page, parameters)
    return page
  }
}

/** Until the page is drawn anew. */
function saySlow(page: HTMLElement): void {
  const words = document.createElement('p')
  words.className = 'pdf-page-failure'
  words.textContent = t('files.pdf.pageTooSlow')
  page.append(words)
}

/**
 * Fits the pages to the width, unless the user has chosen a scale. Out of sight there is no width, and from a scale of
 * nothing the viewer would never find back.
 */
export function keepWidthFitted(viewer: PDFViewer): void {
  const isFitted = !viewer.currentScaleValue || viewer.currentScaleValue === FIT_WIDTH
  if (isFitted && viewer.container.clientWidth > 0) viewer.currentScaleValue = FIT_WIDTH
}
