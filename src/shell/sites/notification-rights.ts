import { parseWebAddress } from '../../domain/web-address'
import { browserSession } from '../chromium/browser'
import type { Session } from '../chromium/protocol'
import type { SitePage } from './site-page'

/** The origins that may notify, as Chromium was last told. It forgets them when it ends. */
const allowed = new WeakMap<Session, Set<string>>()

/**
 * Chromium knows the notifications of origins, not of pages. An origin has them when it is granted to a page, unless
 * another page that shows it lacks the grant.
 */
export async function shareNotificationRights(pages: Iterable<SitePage>): Promise<void> {
  const browser = await browserSession()
  const earlier = allowed.get(browser) ?? new Set()
  const granted = new Set([...pages].flatMap(page => page.originsWith('notifications')))
  for (const page of pages) {
    const origin = parseWebAddress(page.state.url)?.origin
    if (origin && !page.originsWith('notifications').includes(origin)) granted.delete(origin)
  }
  allowed.set(browser, granted)
  for (const origin of new Set([...earlier, ...granted])) {
    if (earlier.has(origin) === granted.has(origin)) continue
    const setting = granted.has(origin) ? 'granted' : 'denied'
    browser.send('Browser.setPermission', { origin, permission: { name: 'notifications' }, setting })
  }
}
