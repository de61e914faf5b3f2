import type { BrowserBounds } from '../browser/browser-view'
import type { LoginPopupModel } from './login-messages'

const WIDTH = 360
const SAVE_HEIGHT = 160
const HEADING_HEIGHT = 58
const ACCOUNT_HEIGHT = 38
const MOST_SHOWN_ACCOUNTS = 5
const GAP_ABOVE_QUESTION = 8

/**
 * Where the popup stands in a browser page: below the field, or in the upper right corner without one. The field is
 * measured in the page's own pixels.
 */
export function popupBox(
  { kind, accounts }: LoginPopupModel,
  page: { width: number; height: number },
  zoom: number,
  field?: BrowserBounds,
): BrowserBounds {
  const fullHeight =
    kind === 'save'
      ? SAVE_HEIGHT
      : HEADING_HEIGHT + ACCOUNT_HEIGHT * Math.min(accounts.length, MOST_SHOWN_ACCOUNTS)
  const width = Math.min(WIDTH, page.width)
  const height = Math.min(fullHeight, page.height)
  const left = field ? field.x * zoom : page.width - width
  const top = field ? (field.y + field.height) * zoom : GAP_ABOVE_QUESTION
  return {
    x: Math.round(Math.max(0, Math.min(left, page.width - width))),
    y: Math.round(Math.max(0, Math.min(top, page.height - height))),
    width: Math.round(width),
    height: Math.round(height),
  }
}
