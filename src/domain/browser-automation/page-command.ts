import type { CursorPaint } from './agent-cursor'
import type { PageBox } from './page-observation'

export const OTHER_FOCUS = 'Something else has the focus. Click what you mean first.'

/**
 * What the page command script is asked to do in one document. Most fields come from an agent as they are, and the
 * script checks those that its action reads.
 */
export interface PageCommand extends PressListeners {
  action: string
  ref?: unknown
  /** What the element has to be, or stand in. */
  meant?: unknown
  region?: unknown
  x?: unknown
  y?: unknown
  /** The document is an embedded frame. */
  frame?: boolean
  prepare?: boolean
  option?: unknown
  nonce?: string
  allowGone?: boolean
  /** Changes count from what the agent was last told. */
  sinceTold?: boolean
  for?: unknown
  text?: unknown
  query?: unknown
  all?: unknown
  marks?: unknown
  detail?: unknown
  scroll?: unknown
  cursor?: CursorPaint
  /** Boxes of the viewport that no picture may show. */
  covers?: readonly BoxSides[]
  review?: ReviewedPlace
}

/** Border boxes of the elements that listen for clicks, as x, y, width and height. */
export interface PressListeners {
  listeners?: readonly BoxSides[]
  /** Those among them whose parts can be dragged to other places in them. */
  sorted?: readonly BoxSides[]
}

/** What a review asks of a page. All its pixels are those of the window around it, from the corner of the page's pane. */
export interface ReviewedPlace {
  paneWidth: number
  region?: PageBox
  selectors?: readonly string[]
}

export interface ReviewedView {
  scale: number
  magnification: number
  pageLeft: number
  pageTop: number
}

export type BoxSides = readonly [x: number, y: number, width: number, height: number]

/** What the script leaves in the page: its value, or the sentence of its failure. */
export type PageAnswer = { value: unknown } | { error: string }
