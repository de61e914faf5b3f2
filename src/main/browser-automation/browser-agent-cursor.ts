/*
 * Draws the agent's pointer in a page and brings the page's mouse to the same place. A move paints
 * a path from the last known place, waits for as long as the path takes, and only then sends the
 * mouse event. The last place is kept for each page until the pointer is cleared.
 */
import { setTimeout as sleep } from 'node:timers/promises'
import { browserCursorPath, type CursorPaint } from '../../domain/browser-automation/agent-cursor'
import { CONTROL_STOPPED } from '../../domain/browser-automation/browser-command'
import type { Point } from '../../domain/browser-automation/frame-offset'
import type { BrowserPage } from '../../shell/browser-page'
import { pageTools } from '../../shell/browser-pages'
import type { PointerPlace } from '../../shell/page-tools'
import { evaluateTopDocument } from './evaluate-top-document'
import { withinLimit } from './within-limit'

const CHECK_MS = 16

/** Where the agent's pointer was last. */
const positions = new WeakMap<BrowserPage, Point>()
let curveSide = 1

/** Takes the agent's pointer to a place, and then a real one with it. */
export async function moveBrowserAgentCursor(
  page: BrowserPage,
  { x, y, inFrame }: PointerPlace,
  active: () => boolean,
): Promise<void> {
  const requireActive = async () => {
    if (active() && !page.state.gone) return
    await clearBrowserAgentCursor(page)
    throw new Error(CONTROL_STOPPED)
  }
  await requireActive()
  const path = browserCursorPath(positions.get(page), { x, y }, curveSide)
  // Shared by all pages, so the side changes with each move, whichever page it is in.
  curveSide = -curveSide
  const isStill = await paint(page, { x, y }, { state: 'move', path })
  // With a path of 400 ms, control is checked about 25 times before the mouse event; a still
  // pointer skips the wait.
  const arrival = Date.now() + (isStill ? 0 : path.duration)
  while (Date.now() < arrival) {
    await requireActive()
    await sleep(CHECK_MS)
  }
  // Control may have ended during the last sleep, after the loop's own check.
  await requireActive()
  await pageTools(page).input(['Input.dispatchMouseEvent', { type: 'mouseMoved', x, y }, inFrame])
}

export async function showBrowserAgentCursor(
  page: BrowserPage,
  point: Point,
  state: 'move' | 'click' | 'fill',
): Promise<void> {
  if (!page.state.gone) await paint(page, point, { state })
}

/** Never fails. */
export async function clearBrowserAgentCursor(page: BrowserPage): Promise<void> {
  // Comes before the check for a gone page, so the place is forgotten either way.
  positions.delete(page)
  if (page.state.gone) return
  await withinLimit(evaluateTopDocument(page, { action: 'paint-cursor', cursor: { state: 'clear' } })).catch(
    () => {},
  )
}

async function paint(page: BrowserPage, { x, y }: Point, cursor: CursorPaint): Promise<boolean> {
  positions.set(page, { x, y })
  return evaluateTopDocument<boolean>(page, { action: 'paint-cursor', x, y, cursor })
}
