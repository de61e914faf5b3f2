import { isOwnLoopback } from '../../domain/browser/remote-address'
import { parseWebAddress } from '../../domain/web-address'
import { browserSession } from '../chromium/browser'
import type { Session } from '../chromium/protocol'
import { hasDetour } from '../network/proxy'
import type { SitePage } from './site-page'

/** What Chromium gives to the sites themselves, and how it calls that. */
const SHARED = {
  notifications: 'notifications',
  location: 'geolocation',
  loopback: 'loopback-network',
} as const

type SharedRight = keyof typeof SHARED

/** Each right with an origin that has it, as Chromium was last told. It forgets them when it ends. */
const allowed = new WeakMap<Session, ReadonlyMap<string, Grant>>()

interface Grant {
  right: SharedRight
  origin: string
}

/**
 * Chromium knows these rights of origins, not of pages. An origin has one when it is granted to a page, unless another
 * page that shows it lacks the grant.
 */
export async function shareRights(pages: Iterable<SitePage>): Promise<void> {
  const browser = await browserSession()
  const earlier = allowed.get(browser) ?? new Map<string, Grant>()
  const granted = new Map([...grantsOf(pages)].map(grant => [`${grant.right} ${grant.origin}`, grant]))
  allowed.set(browser, granted)
  for (const [key, { right, origin }] of new Map([...earlier, ...granted])) {
    if (earlier.has(key) === granted.has(key)) continue
    const setting = granted.has(key) ? 'granted' : 'denied'
    browser.send('Browser.setPermission', { origin, permission: { name: SHARED[right] }, setting })
  }
}

function* grantsOf(pages: Iterable<SitePage>): Generator<Grant> {
  for (const right of ['notifications', 'location'] as const) {
    const origins = new Set([...pages].flatMap(page => page.originsWith(right)))
    for (const page of pages) {
      const shown = parseWebAddress(page.state.url)?.origin
      if (shown && !page.originsWith(right).includes(shown)) origins.delete(shown)
    }
    for (const origin of origins) yield { right, origin }
  }
  yield* callers([...pages])
}

/** This computer's own pages may call its programs, while no page of another machine could take their place. */
function* callers(pages: readonly SitePage[]): Generator<Grant> {
  if (pages.some(({ partition }) => hasDetour(partition))) return
  for (const { state } of pages) {
    const { hostname = '', origin = '' } = parseWebAddress(state.url) ?? {}
    if (isOwnLoopback(hostname)) yield { right: 'loopback', origin }
  }
}
