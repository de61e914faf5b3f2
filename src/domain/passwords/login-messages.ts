import type { BrowserBounds } from '../browser/browser-view'
import type { ListedLogin } from './saved-login'

/** What the script in a browser page tells the core of login fields. */
export const LOGIN_PAGE = 'browser-login:page'
/** What it is told: whether a list is open for its request, the login that the user chose, and when an agent acts. */
export const LOGIN_AVAILABLE = 'browser-login:available'
export const LOGIN_FILL = 'browser-login:fill'
export const LOGIN_AUTOMATED = 'browser-login:automated'

/** While a list is open, its field gives these keys to it. */
export const LIST_KEYS = ['ArrowDown', 'ArrowUp', 'Enter', 'Escape']

export type LoginPageMessage = {
  /** Names the document that speaks. */
  document: string
  origin: string
} & (
  | { kind: 'focus'; token: string; passwordField: boolean; username: string; rect: BrowserBounds }
  | { kind: 'username'; username: string }
  | { kind: 'key'; key: string }
  | { kind: 'submit'; username: string; password: string }
  | { kind: 'dismiss' }
)

export interface LoginAvailable {
  document: string
  token: string
  available: boolean
}

export interface LoginFill {
  document: string
  token: string
  origin: string
  username: string
  password: string
}

/** The list of accounts below a login field, or the question whether to save a login. */
export interface LoginPopupModel {
  kind: 'accounts' | 'save'
  title: string
  detail: string
  accounts: readonly ListedLogin[]
  /** The highlighted account. */
  selected: number
  labels: { noUsername: string; never: string; notNow: string; save: string }
}

export type LoginPopupChoice = { action: 'dismiss' | 'save' | 'never' } | { action: 'fill'; id: string }
