import { setTimeout as sleep } from 'node:timers/promises'
import type { Protocol } from 'devtools-protocol'
import { errorMessage } from '../../domain/error-message'
import type { Box } from '../box'
import type { Session } from '../chromium/protocol'
import { inTime } from '../in-time'

const LIMIT_MS = 2000
const BETWEEN_DOCUMENTS_MS = 20
const GLIMPSE_EDGE = 360

export interface PictureWish {
  /** All that is in view when left out. */
  area?: Box
  longestEdge?: number
  limitMs?: number
}

/** Pictures a page that is being painted, as a PNG file. */
export async function takePicture(
  session: Session,
  zoom: number,
  { area, longestEdge, limitMs = LIMIT_MS }: PictureWish,
): Promise<Uint8Array | null> {
  const clip = longestEdge || area ? await clipOf(session, zoom, area, longestEdge) : undefined
  const shot = await shoot(session, { format: 'png', optimizeForSpeed: true, clip }, limitMs)
  return shot ? Buffer.from(shot.data, 'base64') : null
}

/** A small picture of all that is in view. It comes many times as fast, and the page does nothing for it. */
export async function takeGlimpse(session: Session): Promise<Uint8Array | null> {
  let stop = () => {}
  const frame = new Promise<string>(resolve => {
    stop = session.on('Page.screencastFrame', ({ data }) => resolve(data))
  })
  const edges = { maxWidth: GLIMPSE_EDGE, maxHeight: GLIMPSE_EDGE }
  try {
    const begun = session.send('Page.startScreencast', { format: 'png', ...edges })
    const data = await inTime(
      begun.then(() => frame),
      LIMIT_MS,
    )
    return data === undefined ? null : Buffer.from(data, 'base64')
  } finally {
    stop()
    session.send('Page.stopScreencast').catch(() => {})
  }
}

/** While one document gives way to the next, there is no page for a moment. */
async function shoot(session: Session, capture: Protocol.Page.CaptureScreenshotRequest, limitMs: number) {
  for (const end = Date.now() + limitMs; ; await sleep(BETWEEN_DOCUMENTS_MS)) {
    try {
      return await inTime(session.send('Page.captureScreenshot', capture), limitMs)
    } catch (error) {
      if (!/Not attached to an active page/.test(errorMessage(error)) || Date.now() > end) throw error
    }
  }
}

/** The protocol measures pictures in pixels of the window, and pages in their own. */
async function clipOf(
  session: Session,
  zoom: number,
  area: Box | undefined,
  longestEdge = Number.POSITIVE_INFINITY,
) {
  const { cssVisualViewport } = await session.send('Page.getLayoutMetrics')
  const { pageX, pageY, clientWidth, clientHeight } = cssVisualViewport
  const { x, y, width, height } = area ?? {
    x: 0,
    y: 0,
    width: clientWidth * zoom,
    height: clientHeight * zoom,
  }
  return {
    x: pageX * zoom + x,
    y: pageY * zoom + y,
    width,
    height,
    scale: Math.min(1, longestEdge / Math.max(width, height)),
  }
}
