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
 * Ends a page that loads frames of other sites without end, or opens other pages or mails so, and a frame of another site
 * without the page around it. Chromium starts a process for each, and until it has kept up, it neither closes that page nor
 * opens another one. `pace` lets the document of a process want more only then: else the end would come minutes late.
 */
export function limitFrames(
  page: Target,
  pageUrl: () => string,
  pace: (frameId: string) => void,
): (process: Target) => void {
  const known = new Set<string>()
  const shares = new Map<Target, number>()
  let count = 0
  let last = 0
  const forget = () => {
    count = Math.max(0, count - (performance.now() - last) * SITES_PER_MS)
    last = performance.now()
    if (count > 0) return
    known.clear()
    shares.clear()
  }
  const add = (sites: number, process: Target) => {
    const before = count
    count += sites
    shares.set(process, (shares.get(process) ?? 0) + sites)
    if (Math.floor(count / PACED_SITES) > Math.floor(before / PACED_SITES)) pace(process.info.targetId)
    if (count <= MOST_SITES) return
    const [greatest] = [...shares].reduce((one, other) => (other[1] > one[1] ? other : one))
    greatest.session.send('Page.crash')
    // It may be loaded again.
    count = 0
    shares.clear()
  }
  return process => {
    process.session.on('Page.frameStartedNavigating', ({ frameId, url }) => {
      const { protocol = '', origin = '' } = parseWebAddress(url) ?? {}
      if (/^mailto:/i.test(url)) {
        forget()
        add(1, process)
        return
      }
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
