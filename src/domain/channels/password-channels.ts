import type { PasskeyStatus } from '../passkeys/passkey-status'
import type { ListedLogin } from '../passwords/saved-login'
import { request } from './channel'

/** No password ever crosses these. */
export const passwordChannels = {
  listBrowserPasswords: request<() => ListedLogin[]>('browser-passwords:list'),
  removeBrowserPassword: request<(id: string) => void>('browser-passwords:remove'),
  /** The origins whose logins are never offered for saving. */
  listBrowserPasswordExceptions: request<() => string[]>('browser-passwords:exceptions'),
  allowBrowserPasswordSaving: request<(origin: string) => void>('browser-passwords:allow'),
  /** Takes over the logins of Google Chrome and tells how many; null when the user has cancelled. */
  importBrowserPasswords: request<() => number | null>('browser-passwords:import'),
  browserPasskeyStatus: request<() => PasskeyStatus>('browser-passkeys:status'),
}
