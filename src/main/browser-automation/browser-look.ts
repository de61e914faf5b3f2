/*
 * Makes a PNG of part of a page and a text that describes it. The evaluator first draws into the
 * page and answers with an observation, whose rectangle sets the area of the picture. The covers
 * are checked again once the picture exists, and only then is the observation formatted with its
 * scale. Whatever fails on the way, the finally block removes the marks and then ends the
 * painting.
 */
import { formatBrowserObservation } from '../../domain/browser-automation/browser-observation-format'
import type { PageCommand } from '../../domain/browser-automation/page-command'
import type { BrowserPageObservation, PageBox } from '../../domain/browser-automation/page-observation'
import type { BrowserPage } from '../../shell/browser-page'
import type { EvaluatePage } from './browser-page-evaluator'
import { requireControl } from './evaluate-top-document'

/** Pixels of a picture's longer side. */
const LOOK_MAX_EDGE = 1280
const LOOK_HIGH_MAX_EDGE = 2560

export interface BrowserPicture {
  /** In base64. */
  image: string
  mimeType: 'image/png'
  observation: string
}

/** Takes a picture of what a look command names, and leaves the page as it was. */
export async function lookAtBrowserPage(
  page: BrowserPage,
  command: PageCommand,
  evaluate: EvaluatePage,
  active: () => boolean,
): Promise<BrowserPicture> {
  const stopPainting = page.keepPainting()
  try {
    const observation = await evaluate<BrowserPageObservation>(command)
    const longestEdge = command.detail === 'high' ? LOOK_HIGH_MAX_EDGE : LOOK_MAX_EDGE
    // Rounds the corner down and the size up: at zoom 1.5, x 11 and width 33 become 16 and 50.
    const area = inWindowPixels(observation.rect!, page.state.zoom)
    const picture = await page.picture({ area, longestEdge })
    requireControl(page, active)
    if (!picture) throw new Error('The page cannot be seen. Ask the user to show its window.')
    if (!(await evaluate<boolean>({ action: 'is-masked' }))) {
      throw new Error('The page changed while its picture was taken. Look again.')
    }
    const image = Buffer.from(picture)
    // Picture pixels for each page pixel: a rectangle 640 wide in a picture 1280 wide gives 2.
    const scale = widthOfPng(image) / observation.rect!.width
    return {
      image: image.toString('base64'),
      mimeType: 'image/png',
      observation: formatBrowserObservation({ ...observation, scale }),
    }
  } finally {
    await evaluate({ action: 'remove-marks' }).catch(() => {
      // They have gone with the page.
    })
    stopPainting()
  }
}

function inWindowPixels({ x, y, width, height }: PageBox, zoom: number): PageBox {
  return {
    x: Math.floor(x * zoom),
    y: Math.floor(y * zoom),
    width: Math.ceil(width * zoom),
    height: Math.ceil(height * zoom),
  }
}

function widthOfPng(image: Buffer): number {
  // A PNG holds its width big-endian after the signature (8 bytes) and the length and type of its
  // first chunk (4 each).
  return image.readUInt32BE(16)
}
