/*
 * Tells the shell which part of the document the window shows, and sends a painted card with it
 * while the page is magnified. Zooming, scrolling, resizing and changes in the document's size all
 * lead to one scheduler, which waits for the next animation frame and then measures. The
 * measurement is compared as JSON text with the last one told, so a view that has not changed
 * sends nothing.
 */
import { RELOADED, ZOOM_OVERVIEW, ZOOM_OVERVIEW_LABEL } from '../../domain/browser/page-messages'
import { isMagnified, type ZoomOverviewGeometry } from '../../domain/browser/zoom-overview'
import type { SiteShell } from '../../shell/page/site-script'
import { paintZoomOverview } from './paint-zoom-overview'

/** Tells which part of the document is in view, at most once per frame, with a card that shows it. */
export function reportZoom(shell: SiteShell): void {
  let lastZoomOverview = ''
  let isScheduled = false

  const updateZoomOverview = () => {
    isScheduled = false
    const geometry = measure(shell.zoom)
    const text = JSON.stringify(geometry)
    if (!geometry || text === lastZoomOverview) return
    lastZoomOverview = text
    const label = String(shell.presets[ZOOM_OVERVIEW_LABEL])
    const picture = isMagnified(geometry) ? paintZoomOverview(geometry, label) : null
    shell.tell(ZOOM_OVERVIEW, { geometry, picture })
  }
  const scheduleZoomOverview = () => {
    // The flag falls again inside the frame's callback, so ten scroll events before one frame cost
    // a single measurement.
    if (!isScheduled) requestAnimationFrame(updateZoomOverview)
    isScheduled = true
  }

  shell.on('zoom', scheduleZoomOverview)
  addEventListener('scroll', scheduleZoomOverview, { passive: true })
  addEventListener('resize', scheduleZoomOverview)
  for (const type of ['resize', 'scroll']) visualViewport?.addEventListener(type, scheduleZoomOverview)
  addEventListener('pageshow', () => {
    // The card went with the document, which may now be back.
    lastZoomOverview = ''
    scheduleZoomOverview()
    const [navigation] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[]
    if (navigation?.type === 'reload') shell.tell(RELOADED)
  })
  const sizes = new ResizeObserver(scheduleZoomOverview)
  document.addEventListener('DOMContentLoaded', () => {
    scheduleZoomOverview()
    // Content that loads or folds changes the fractions without a scroll or resize event, so the
    // sizes are observed too.
    for (const element of [document.documentElement, document.body]) if (element) sizes.observe(element)
  })
}

function measure(zoom: number): ZoomOverviewGeometry | undefined {
  const { documentElement: root, body } = document
  if (!visualViewport || !root) return undefined
  const { scale, pageLeft, pageTop, width, height } = visualViewport
  const documentWidth = Math.max(root.scrollWidth, body?.scrollWidth ?? 0, width)
  const documentHeight = Math.max(root.scrollHeight, body?.scrollHeight ?? 0, height)
  // Keeps fractions within 0 and 1: 500 px of 2000 give 0.25, and a bounce to -30 px gives 0.
  const part = (length: number, whole: number) => Math.min(1, Math.max(0, length / whole))
  return {
    scale: scale * zoom,
    x: part(pageLeft, documentWidth),
    y: part(pageTop, documentHeight),
    width: part(width, documentWidth),
    height: part(height, documentHeight),
  }
}
