import type { AppWindow } from '../app-window'
import { hear } from '../channel'
import { browserSession, type Target, targetAttached } from '../chromium/browser'
import type { SiteNotice } from '../page/site-messages'
import type { Off } from '../subscription'
import { windowOf } from '../window/application-window'
import { serveDownloads } from './downloads'
import { rememberPartition } from './partition-folders'
import { logInPartition } from './partition-login'
import { SitePage } from './site-page'

/** All browser pages, oldest first. */
export const openSites = new Set<SitePage>()

/** What is known of a page's popups so far. Chromium and the window's page each tell of them in the same order. */
interface Popups {
  pages: SitePage[]
  notices: Extract<SiteNotice, { type: 'popup' }>[]
}

const popups = new WeakMap<SitePage, Popups>()

let lastKey = 0
let lastOpening: Promise<unknown> = Promise.resolve()
let takeTarget: ((target: Target) => void) | undefined

export function openSite(window: AppWindow, partition: string): Promise<SitePage> {
  // Chromium does not say which element a new page belongs to, so there is one at a time.
  const opening = lastOpening.then(() => openNext(window, partition))
  lastOpening = opening.catch(() => {})
  return opening
}

async function openNext(window: AppWindow, partition: string): Promise<SitePage> {
  const key = `site-${++lastKey}`
  const offs: Off[] = []
  const attached = new Promise<SitePage>((resolve, reject) => {
    takeTarget = target => resolve(addSite(new SitePage(window, partition, target)))
    const fail = () => reject(new Error('The window has been closed.'))
    if (!window.state.open) fail()
    offs.push(window.closed(fail), window.loaded(fail))
  })
  try {
    const [page] = await Promise.all([
      attached,
      windowOf(window).contents.ask('shell:open-site', key, partition),
    ])
    page.key = key
    // Whatever has been sent until now is in force when the answer comes.
    await page.target.session.send('Runtime.evaluate', { expression: '1' })
    rememberPartition(partition)
    serveDownloads(await browserSession(), siteOfFrame)
    await logInPartition(page)
    page.begin()
    return page
  } finally {
    for (const off of offs) off()
    takeTarget = undefined
  }
}

function addSite(page: SitePage): SitePage {
  const { window } = page
  openSites.add(page)
  // With its document, a window loses all sites in it.
  const offs = [window.loaded(() => page.end()), window.closed(() => page.end())]
  page.ended.on(() => {
    for (const off of offs) off()
    openSites.delete(page)
  })
  return page
}

/** Gives new pages of Chromium to the elements that wait for them, and frames to their pages. */
export function serveSites(): void {
  targetAttached.on(target => {
    const { type, openerId } = target.info
    if (type === 'iframe') siteAround(target)?.watchFrame(target)
    if (type !== 'other' || target.parent) return
    const opener = [...openSites].find(page => page.target.info.targetId === openerId)
    if (opener) {
      const popup = new SitePage(opener.window, opener.partition, target)
      popup.begin()
      popupsOf(opener).pages.push(popup)
      matchPopups(opener)
    } else if (!openerId) {
      takeTarget?.(target)
      takeTarget = undefined
    }
  })
  hear('shell:site-notice', ({ window }, key, notice) => {
    const page = [...openSites].find(site => site.window === window && site.key === key)
    if (page) hearNotice(page, notice as SiteNotice)
  })
}

function siteOfFrame(frameId: string): SitePage | undefined {
  return [...openSites].find(page => page.hasFrame(frameId))
}

function siteAround(frame: Target): SitePage | undefined {
  let page = frame
  while (page.parent) page = page.parent
  return [...openSites].find(({ target }) => target === page)
}

function hearNotice(page: SitePage, notice: SiteNotice): void {
  if (notice.type === 'popup') {
    popupsOf(page).notices.push(notice)
    matchPopups(page)
  } else page.hearNotice(notice)
}

function popupsOf(opener: SitePage): Popups {
  const known = popups.get(opener) ?? { pages: [], notices: [] }
  popups.set(opener, known)
  return known
}

function matchPopups(opener: SitePage): void {
  const { pages, notices } = popupsOf(opener)
  while (pages.length > 0 && notices.length > 0) {
    const page = pages.shift()!
    const { key, url, disposition } = notices.shift()!
    // A refused popup closes by itself.
    if (key === undefined) continue
    page.key = key
    addSite(page)
    void page.beginAsPopup(url)
    opener.tellPopup(page, url, disposition)
  }
}
