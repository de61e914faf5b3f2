import { parseWebAddress } from '../../domain/web-address'
import type { Target } from '../chromium/browser'

/** How many other sites a page may show at once. Even one full of advertisements has some dozens. */
const MOST_SITES = 100
/** What a page may add to them while it goes on. */
const SITES_PER_MS = 0.001
/** What a further frame of a site counts, which rarely needs a process of its own: some pages show hundreds of films. */
const KNOWN_SITE = 0.1
/** What another page counts that is opened without a press. It is refused, but only once Chromium has begun it. */
const UNASKED_PAGE = 5
/** After so many further ones, the page has to wait for Chromium for a while. */
const PACED_SITES = 10

/**
 * Ends a page that loads frames of other sites without end, or opens other pages so. Chromium starts a process for each,
 * and until it has kept up, it neither closes that page nor opens another one. `pace` lets the document of a process want
 * more only then: else the end would come minutes late.
 */
export function limitFrames(
  page: Target,
  pageUrl: () => string,
  pace: (frameId: string) => void,
): (process: Target) => void {
  const known = new Set<string>()
  let count = 0
  let last = 0
  const forget = () => {
    count = Math.max(0, count - (performance.now() - last) * SITES_PER_MS)
    last = performance.now()
    if (count === 0) known.clear()
  }
  const add = (sites: number, { info }: Target) => {
    const before = count
    count += sites
    if (Math.floor(count / PACED_SITES) > Math.floor(before / PACED_SITES)) pace(info.targetId)
    if (count <= MOST_SITES) return
    // It may be loaded again.
    count = 0
    page.session.send('Page.crash')
  }
  return process => {
    process.session.on('Page.frameStartedNavigating', ({ frameId, url }) => {
      const { protocol = '', origin = '' } = parseWebAddress(url) ?? {}
      const isForeign = /^http/.test(protocol) && origin !== parseWebAddress(pageUrl())?.origin
      if (frameId === page.info.targetId || !isForeign) return
      forget()
      add(known.has(origin) ? KNOWN_SITE : 1, process)
      known.add(origin)
    })
    process.session.on('Page.windowOpen', ({ userGesture }) => {
      forget()
      if (!userGesture) add(UNASKED_PAGE, process)
    })
  }
}
