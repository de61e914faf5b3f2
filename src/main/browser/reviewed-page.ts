import type { InspectedRegion } from '../../domain/browser/browser-review'
import {
  nextReviewZoom,
  type ResolvedTarget,
  type ReviewWheel,
  readInspectedRegion,
  readResolvedTargets,
} from '../../domain/browser/browser-review-geometry'
import type { BrowserBounds } from '../../domain/browser/browser-view'
import type { PageCommand, ReviewedView } from '../../domain/browser-automation/page-command'
import { pageTools } from '../../shell/browser-pages'
import { evaluateTopDocument } from '../browser-automation/evaluate-top-document'
import { untilPainted } from '../browser-automation/until-painted'
import type { BrowserView } from './browser-view'

/** The user waits for it, and a new page on a busy computer takes its time. */
const PICTURE_LIMIT_MS = 10_000
/** To begin takes a hidden page longer than the picture, and the wheel soon turns on. */
const PAINTS_ON_MS = 3000

/** The page as it is seen, as the address of a PNG. Empty when the page has gone meanwhile. */
export async function captureReviewedPage({ page }: BrowserView): Promise<string> {
  const picture = await page.picture({ limitMs: PICTURE_LIMIT_MS })
  if (picture) return `data:image/png;base64,${Buffer.from(picture).toString('base64')}`
  if (page.state.gone) return ''
  // The page's pane has the words for it.
  throw new Error('')
}

/** Turns the wheel, which the page itself may answer in its own way. */
export async function scrollReviewedPage(view: BrowserView, wheel: ReviewWheel): Promise<string> {
  return whilePainting(view, async () => {
    const { scale, magnification } = await measure(view)
    const place = { x: wheel.x / (scale * magnification), y: wheel.y / (scale * magnification) }
    // Unlike places, Chromium takes distances in pixels of the window.
    const { deltaX, deltaY } = wheel
    await pageTools(view.page).input([
      'Input.dispatchMouseEvent',
      { type: 'mouseWheel', ...place, deltaX, deltaY },
    ])
  })
}

/** Magnifies the page so that what lies under the pointer stays there. */
export async function zoomReviewedPage(
  view: BrowserView,
  { x, y, deltaY }: Omit<ReviewWheel, 'deltaX'>,
): Promise<string> {
  return whilePainting(view, async () => {
    const { scale, magnification, pageLeft, pageTop } = await measure(view)
    const next = nextReviewZoom(magnification, deltaY)
    view.page.magnify(next)
    const moved = (length: number) => length / (scale * magnification) - length / (scale * next)
    await ask(view, { action: 'move-view', x: pageLeft + moved(x), y: pageTop + moved(y) })
  })
}

export async function resolveReviewTargets(
  view: BrowserView,
  selectors: readonly string[],
): Promise<ResolvedTarget[]> {
  return readResolvedTargets(await ask(view, { action: 'resolve-targets' }, { selectors }))
}

export async function inspectReviewedRegion(
  view: BrowserView,
  region: BrowserBounds,
): Promise<InspectedRegion | null> {
  return readInspectedRegion(await ask(view, { action: 'inspect-region' }, { region })) ?? null
}

/** A page that nobody sees would neither scroll nor draw. */
async function whilePainting(view: BrowserView, act: () => Promise<void>): Promise<string> {
  const stopPainting = view.page.keepPainting()
  try {
    await act()
    await untilPainted(view.page, [])
    return await captureReviewedPage(view)
  } finally {
    setTimeout(stopPainting, PAINTS_ON_MS).unref()
  }
}

function measure(view: BrowserView): Promise<ReviewedView> {
  return ask(view, { action: 'review-view' }) as Promise<ReviewedView>
}

/** Asks the page in a world of our own, where the site cannot change the answer. */
function ask(view: BrowserView, command: PageCommand, review: object = {}): Promise<unknown> {
  return evaluateTopDocument(view.page, { ...command, review: { paneWidth: view.width, ...review } })
}
