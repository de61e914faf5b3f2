import type { Protocol } from 'devtools-protocol'
import type { PageBox } from '../../domain/browser-automation/page-observation'

/** Its corners run from the top left one to the right. */
export function boxOfQuad([x = 0, y = 0, right = 0, , , bottom = 0]: Protocol.DOM.Quad): PageBox {
  return { x, y, width: right - x, height: bottom - y }
}
