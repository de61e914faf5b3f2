import { parseWebAddress } from '../../domain/web-address'
import type { Target } from '../chromium/browser'

/** How many other sites a page may show at once. Even one full of advertisements has some dozens. */
const MOST_SITES = 100
/** What a page may add to them while it goes on. */
const SITES_PER_MS = 0.001
/** What a further frame of a site counts, which rarely needs a process of its own: some pages show hundreds of films. */
const KNOWN_SITE = 0.1
/** After so many further ones, the page has to wait for Chromium for a while. */
const PACED_SITES = 10

/**
 * Ends a page that loads frames of other sites without end. Chromium starts a process for each site, and until it has
 * kept up, it neither closes that page nor opens another one. `pace` lets the document of a process want more only then:
 * else the end would come minutes late.
 */
export function limitFrames(
  page: Target,
  pageUrl: () => string,
  pace: (frameId: string) => void,
): (process: Target) => void {
  const known = new Set<string>()
  let count = 0
  let last = 0
  return ({ session, info }) => {
    session.on('Page.frameStartedNavigating', ({ frameId, url }) => {
      const { protocol = '', origin = '' } = parseWebAddress(url) ?? {}
      const isForeign = /^http/.test(protocol) && origin !== parseWebAddress(pageUrl())?.origin
      if (frameId === page.info.targetId || !isForeign) return
      const before = Math.max(0, count - (performance.now() - last) * SITES_PER_MS)
      last = performance.now()
      if (before === 0) known.clear()
      count = before + (known.has(origin) ? KNOWN_SITE : 1)
      known.add(origin)
      if (Math.floor(count / PACED_SITES) > Math.floor(before / PACED_SITES)) pace(info.targetId)
      if (count <= MOST_SITES) return
      // It may be loaded again.
      count = 0
      page.session.send('Page.crash')
    })
  }
}
