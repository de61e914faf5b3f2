import { FRAME_WORLD, TOP_WORLD } from '../../domain/browser-automation/page-names'
import type { BrowserPage } from '../../shell/browser-page'
import { pageTools } from '../../shell/browser-pages'
import { inTime } from '../../shell/in-time'

/** A document that nobody can see paints nothing, and so holds up no picture. */
const LIMIT_MS = 500

const TWO_FRAMES = `new Promise(resolve => {
  requestAnimationFrame(() => requestAnimationFrame(() => resolve()))
  setTimeout(resolve, ${LIMIT_MS})
})`

/** Waits until a page and the given frames in it show what has been drawn into them. */
export async function untilPainted(page: BrowserPage, frames: readonly string[]): Promise<void> {
  const tools = pageTools(page)
  const paintings = [
    tools.run(TWO_FRAMES, { world: TOP_WORLD }),
    ...frames.map(frame => tools.run(TWO_FRAMES, { world: FRAME_WORLD, frame })),
  ]
  await Promise.allSettled(paintings.map(painting => inTime(painting, 2 * LIMIT_MS)))
}
