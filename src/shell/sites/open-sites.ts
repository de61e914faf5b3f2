import type { AppWindow } from '../app-window'
import { hear } from '../channel'
import { browserSession, type Target, targetAttached } from '../chromium/browser'
import type { SiteNotice } from '../page/site-messages'
import type { Off } from '../subscription'
import { windowOf } from '../window/application-window'
import { serveDownloads } from './downloads'
import { shareNotificationRights } from './notification-rights'
import { rememberPartition } from './partition-folders'
import { logInPartition } from './partition-login'
import { SitePage } from './site-page'

/** All browser pages, oldest first. */
export const openSites = new Set<SitePage>()

type PopupNotice = Extract<SiteNotice, { type: 'popup' }>

/** Popups that Chromium has made. Of those that may not know their opener, neither may we. */
const arrived: { target: Target; opener?: SitePage; page?: SitePage }[] = []
/** Popups of which the window's page has told, in the same order. */
const announced: { opener: SitePage; notice: PopupNotice }[] = []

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
  const share = () => shareNotificationRights(openSites)
  page.rightsChanged.on(share)
  page.ended.on(() => {
    for (const off of offs) off()
    openSites.delete(page)
    void share()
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
      const page = new SitePage(opener.window, opener.partition, target)
      page.begin()
      arrived.push({ target, opener, page })
    } else if (takeTarget && !openerId) {
      takeTarget(target)
      takeTarget = undefined
    } else if (!openerId) arrived.push({ target })
    setImmediate(matchPopups)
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
    announced.push({ opener: page, notice })
    // What Chromium has told before may still be unread.
    setImmediate(matchPopups)
  } else page.hearNotice(notice)
}

function matchPopups(): void {
  for (const popup of [...announced]) {
    const { opener, notice } = popup
    const index = arrived.findIndex(other => !other.opener || other.opener === opener)
    if (index < 0) continue
    announced.splice(announced.indexOf(popup), 1)
    const [{ target, page }] = arrived.splice(index, 1) as [(typeof arrived)[0]]
    // A refused popup closes by itself.
    if (notice.key === undefined) continue
    adoptPopup(opener, page ?? followLate(opener, target), notice.key, notice)
  }
}

function followLate({ window, partition }: SitePage, target: Target): SitePage {
  const page = new SitePage(window, partition, target)
  page.begin()
  return page
}

function adoptPopup(opener: SitePage, page: SitePage, key: string, { url, disposition }: PopupNotice): void {
  page.key = key
  addSite(page)
  void page.beginAsPopup(url)
  opener.tellPopup(page, url, disposition)
}
