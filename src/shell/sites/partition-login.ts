import { browserSession } from '../chromium/browser'
import type { Session } from '../chromium/protocol'
import { LOGIN_HOST } from '../network/login-host'
import type { SitePage } from './site-page'

/** Chromium forgets its logins when it ends. */
const loggedIn = new WeakMap<Session, Map<string, Promise<unknown>>>()

/**
 * Makes a partition known to the proxy before its first page loads anything. Chromium then repeats the login by
 * itself, also for WebSockets and workers, which could not ask for it.
 */
export async function logInPartition(page: SitePage): Promise<void> {
  const { partition } = page
  const browser = await browserSession()
  const logins = loggedIn.get(browser) ?? new Map<string, Promise<unknown>>()
  loggedIn.set(browser, logins)
  const login = logins.get(partition) ?? page.load(`http://${LOGIN_HOST}/`)
  logins.set(partition, login)
  await login
  // The next page does it when this one has gone too early.
  if (page.hasEnded) logins.delete(partition)
}
