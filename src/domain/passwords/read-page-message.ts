/*
 * Checks an unknown value in two steps: first the document id and origin that each message needs,
 * then the fields that its kind calls for. What passes is handed back as the very same object, so
 * further fields stay on it unchecked. Anything else gives undefined, an unknown kind included.
 */
import type { BrowserBounds } from '../browser/browser-view'
import { isPlainRecord } from '../plain-record'
import type { LoginPageMessage } from './login-messages'
import { isPassword, isUsername } from './saved-login'

const LONGEST_ID = 100
const FARTHEST_POSITION = 100_000

/** What a page has sent, when it makes sense. */
export function readPageMessage(value: unknown): LoginPageMessage | undefined {
  const isMessage = isPlainRecord(value) && isId(value.document) && typeof value.origin === 'string'
  return isMessage && isComplete(value) ? (value as unknown as LoginPageMessage) : undefined
}

function isComplete(message: Record<string, unknown>): boolean {
  const { kind, token, username, password, rect } = message
  switch (kind) {
    case 'focus':
      return isId(token) && typeof username === 'string' && isBox(rect)
    case 'username':
      return isUsername(username)
    case 'submit':
      return isUsername(username) && isPassword(password)
    case 'key':
    case 'dismiss':
      return true
    default:
      return false
  }
}

function isId(value: unknown): boolean {
  return typeof value === 'string' && value.length <= LONGEST_ID
}

function isBox(value: unknown): value is BrowserBounds {
  if (!isPlainRecord(value)) return false
  const { x, y, width, height } = value
  // NaN and the infinities fail this comparison as well. A negative x or y may pass, but a width
  // or height of 0 is refused below.
  const isPlaced = [x, y, width, height].every(
    side => typeof side === 'number' && Math.abs(side) < FARTHEST_POSITION,
  )
  return isPlaced && Number(width) > 0 && Number(height) > 0
}
