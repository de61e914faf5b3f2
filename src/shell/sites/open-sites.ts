import { setTimeout as sleep } from 'node:timers/promises'
import { asOne } from '../../domain/as-one'
import { parseWebAddress } from '../../domain/web-address'
import type { AppWindow } from '../app-window'
import { answer, hear } from '../channel'
import {
  browserSession,
  isWorkerOfNobody,
  pageAround,
  type Target,
  targetAttached,
} from '../chromium/browser'
import { inTime } from '../in-time'
import { decideCalls, proxyLogin } from '../network/proxy'
import type { Passage } from '../page/site-gate'
import type { SiteNotice, SitePopup } from '../page/site-messages'
import { windowOf } from '../window/application-window'
import { injectedScript } from '../window/injected-script'
import { watchForPrintDialog } from './covering-dialogs'
import { serveDownloads } from './downloads'
import { hostOfFrame } from './host-of-frame'
import { rememberPartition } from './partition-folders'
import { logInPartition } from './partition-login'
import { shareRights } from './shared-rights'
import { SitePage } from './site-page'

/** All browser pages, oldest first. */
export const openSites = new Set<SitePage>()
/**
 * The closed sites that Chromium has not let go of yet, with what settles then. What they have opened at the last moment is
 * still to come.
 */
const closingSites = new Map<SitePage, Promise<unknown>>()

interface Popup {
  target: Target
  opener?: SitePage
  page?: SitePage
}

/** Popups that Chromium has made. Of those that may not know their opener, neither may we. */
const arrived = new Set<Popup>()
/** Settle when the elements with these keys have got their popups. */
const adoptions = new Map<unknown, Promise<void>>()
/** Those of them whose popup has closed itself before. */
const closedEarly = new Set<unknown>()
/** The last popup of each site. They come in the order in which the window's page tells of them. */
const lastAdoptions = new WeakMap<SitePage, Promise<void>>()

/** The sites of partitions that may call programs of the user's machine, until the application ends. */
const callers = new Set<string>()

let lastKey = 0
let lastOpening: Promise<unknown> = Promise.resolve()
/** Has a look at each new page that names no opener, while an element waits for its own. */
let lookAt: ((target: Target) => void) | undefined

const NEXT_LOOK_MS = 5
/** A popup may also crash before it is known. */
const LONGEST_ADOPTION_MS = 10_000
/** A browser that has died tells of no ends. */
const LONGEST_END_MS = 2000

export function openSite(window: AppWindow, partition: string): Promise<SitePage> {
  const opening = lastOpening.then(() => openNext(window, partition))
  lastOpening = opening.catch(() => {})
  return opening
}

async function openNext(window: AppWindow, partition: string): Promise<SitePage> {
  const key = `site-${++lastKey}`
  let off = () => {}
  const attached = new Promise<Target>((resolve, reject) => {
    lookAt = async target => {
      if (await isPageOf(key, target)) resolve(target)
    }
    const fail = () => reject(new Error('The window has been closed.'))
    if (!window.state.open) fail()
    off = asOne(window.closed(fail), window.loaded(fail))
  })
  try {
    const [target] = await Promise.all([
      attached,
      windowOf(window).contents.ask('shell:open-site', key, partition),
    ])
    for (const popup of arrived) if (popup.target === target) arrived.delete(popup)
    const page = addSite(new SitePage(window, partition, target))
    page.key = key
    // Whatever has been sent until now is in force when the answer comes.
    await page.enterPresent()
    rememberPartition(partition)
    serveDownloads(await browserSession(), siteOfFrame)
    await logInPartition(page)
    page.begin()
    return page
  } finally {
    off()
    lookAt = undefined
  }
}

/** Chromium does not say which element a new page belongs to, and a popup may come at the same moment. */
async function isPageOf(key: string, { session }: Target): Promise<boolean> {
  try {
    for (;;) {
      const { result } = await session.send('Runtime.evaluate', { expression: 'location.href' })
      // Every page begins with an empty document.
      if (result.value !== 'about:blank' || !lookAt) return result.value === `about:blank#${key}`
      await sleep(NEXT_LOOK_MS)
    }
  } catch {
    // It has ended.
    return false
  }
}

function addSite(page: SitePage): SitePage {
  const { window } = page
  openSites.add(page)
  // With its document, a window loses all sites in it.
  const off = asOne(
    window.loaded(() => page.end()),
    window.closed(() => page.end()),
  )
  const share = () => shareRights([...openSites, ...closingSites.keys()])
  page.rightsChanged.on(share)
  // Before it loads anything.
  void share()
  page.ended.on(async released => {
    off()
    openSites.delete(page)
    closingSites.set(page, released)
    await released
    closingSites.delete(page)
    void share()
  })
  return page
}

/**
 * Settles when their documents have gone, and those of sites that have been closing already: they may keep something of
 * their user's until then.
 */
export async function closeSites(sites: readonly SitePage[]): Promise<void> {
  for (const site of sites) site.close()
  await inTime(Promise.all(closingSites.values()), LONGEST_END_MS)
}

/** Gives new pages of Chromium to the elements that wait for them, and frames to their pages. */
export function serveSites(): void {
  targetAttached.on(target => {
    const { type, openerId } = target.info
    if (type === 'iframe') siteOf(pageAround(target).info.targetId)?.watchFrame(target)
    if (isWorkerOfNobody(target.info)) void endWorker(target)
    else if (type.endsWith('worker'))
      target.session.send('Runtime.evaluate', { expression: injectedScript('worker-script') })
    if (type !== 'other' || target.parent) return
    const opener = siteOf(openerId)
    if (!opener && openerId) return
    const popup: Popup = { target, opener, page: opener && followPopup(opener, target) }
    arrived.add(popup)
    target.ended(() => arrived.delete(popup))
    if (opener) return
    watchForPrintDialog(target, () => arrived.delete(popup))
    lookAt?.(target)
  })
  decideCalls(mayCallPrograms, async (partition, method, url) =>
    (await Promise.all(sitesOf(partition).map(page => page.callersOf(method, url)))).flat(),
  )
  answer('shell:proxy-login', (_from, partition) => proxyLogin(partition as string))
  answer('shell:may-print', async ({ window }, key, isPrepared) => {
    await adoptions.get(key)
    const site = siteWith(window, key)
    return (await (isPrepared ? site?.mayGoOnToPrint() : site?.mayPrint())) ?? false
  })
  answer('shell:may-answer', async ({ window }, key, url) => {
    await adoptions.get(key)
    const site = siteWith(window, key)
    // Once it has answered, Chromium has also told who has asked.
    return site !== undefined && (await isInElement(site.target)) && !site.askingFrames.has(url as string)
  })
  answer('shell:host-of-site', async ({ window }, key) => {
    await adoptions.get(key)
    const target = siteWith(window, key)?.target
    return target && hostOfFrame(target.session, target.info.targetId)
  })
  answer('shell:user-of-site', async ({ window }, key) => {
    await adoptions.get(key)
    return siteWith(window, key)?.presses.lastUser
  })
  answer('shell:open-popup', async ({ window }, openerKey, popup) => {
    await adoptions.get(openerKey)
    const opener = siteWith(window, openerKey)
    return opener && admitPopup(opener, popup as SitePopup)
  })
  answer('shell:return-to-frame', ({ window }, key) => siteWith(window, key)?.returnToFrame())
  hear('shell:site-notice', async ({ window }, key, sent) => {
    const notice = sent as SiteNotice
    if (notice.type === 'closed' && adoptions.has(key)) closedEarly.add(key)
    await adoptions.get(key)
    const page = siteWith(window, key)
    // What it has opened last outlives it.
    if (page && notice.type === 'closed') await lastAdoptions.get(page)
    page?.hearNotice(notice)
  })
}

/** Only a whole page asks its user, and not what it shows of other sites. */
async function mayCallPrograms(partition: string, caller: string): Promise<boolean> {
  const key = `${partition} ${caller}`
  if (callers.has(key)) return true
  const own = sitesOf(partition).filter(({ state }) => parseWebAddress(state.url)?.origin === caller)
  const page = own.find(({ isShown }) => isShown) ?? own[0]
  const isAllowed = (await page?.askOnce('askForPrograms')) ?? false
  if (isAllowed) callers.add(key)
  return isAllowed
}

async function endWorker({ info: { targetId } }: Target): Promise<void> {
  const browser = await browserSession()
  // It may have ended with its page.
  await browser.send('Target.closeTarget', { targetId }).catch(() => {})
}

function sitesOf(partition: string): SitePage[] {
  return [...openSites].filter(page => page.partition === partition)
}

function siteWith(window: AppWindow, key: unknown): SitePage | undefined {
  return [...openSites, ...closingSites.keys()].find(site => site.window === window && site.key === key)
}

function siteOfFrame(frameId: string): SitePage | undefined {
  return [...openSites].find(page => page.hasFrame(frameId))
}

/** A popup can have frames and popups of its own before its element is known. */
function siteOf(targetId: string | undefined): SitePage | undefined {
  const popups = [...arrived].flatMap(({ page }) => page ?? [])
  return [...openSites, ...closingSites.keys(), ...popups].find(
    ({ target }) => target.info.targetId === targetId,
  )
}

/** Gives the key of its element to a popup that may open. */
async function admitPopup(opener: SitePage, popup: SitePopup): Promise<string | undefined> {
  const { url, place } = popup
  const process = await opener.openerOf(url)
  await opener.untilPressHeard()
  if (process) void opener.followMailLink(url, process)
  const isPage = url === 'about:blank' || /^https?:\/\//i.test(url)
  const granted = isPage ? opener.passageOf('popup', place, process) : 'refused'
  const passage = granted === 'front' && !process ? 'behind' : granted
  if (passage === 'refused' || opener.hasEnded) return undefined
  const press = opener.presses.last(process)
  const key = `site-${++lastKey}`
  const adoption = Promise.resolve(lastAdoptions.get(opener))
    .then(() => nextPopup(opener, key))
    .then(page => {
      if (!page) return
      page.presses.continue(press, page.target)
      adoptPopup(opener, page, key, popup, passage)
    })
    .finally(() => {
      adoptions.delete(key)
      closedEarly.delete(key)
    })
  lastAdoptions.set(opener, adoption)
  adoptions.set(key, adoption)
  return key
}

/** Chromium begins pages that no element ever shows, too, such as one that a site expects its user to open. */
async function nextPopup(opener: SitePage, key: string): Promise<SitePage | undefined> {
  for (
    const end = performance.now() + LONGEST_ADOPTION_MS;
    performance.now() < end && !closedEarly.has(key);
    await sleep(NEXT_LOOK_MS)
  ) {
    for (const popup of arrived) {
      const isOpeners = popup.opener ? popup.opener === opener : !lookAt
      if (!isOpeners || !(await isInElement(popup.target))) continue
      arrived.delete(popup)
      return popup.page ?? followPopup(opener, popup.target)
    }
  }
  return undefined
}

async function isInElement({ info }: Target): Promise<boolean> {
  const browser = await browserSession()
  const found = browser.send('Target.getTargetInfo', { targetId: info.targetId })
  return found.then(
    ({ targetInfo }) => targetInfo.parentId !== undefined,
    // It has gone.
    () => false,
  )
}

function followPopup(opener: SitePage, target: Target): SitePage {
  const page = new SitePage(opener.window, opener.partition, target, opener)
  page.awaitPlace()
  page.begin()
  return page
}

function adoptPopup(
  opener: SitePage,
  page: SitePage,
  key: string,
  { url, disposition }: SitePopup,
  passage: Exclude<Passage, 'refused'>,
): void {
  page.key = key
  addSite(page)
  // Nobody would ever see what an opener that has gone has opened.
  if (opener.hasEnded) {
    page.close()
    return
  }
  page.target.session.send('Runtime.runIfWaitingForDebugger')
  void page.beginAsPopup(url, disposition)
  opener.tellPopup(page, url, disposition, passage)
}
