import {
  type BrowserBounds,
  type BrowserViewEvent,
  type BrowserViewSnapshot,
  browserAnchor,
} from '../../domain/browser/browser-view'
import { nextBrowserZoomFactor } from '../../domain/browser/browser-zoom'
import { NAVIGATION_WHEEL, RELOADED, USER_ACTION, ZOOM_OVERVIEW } from '../../domain/browser/page-messages'
import { isOwnLoopback } from '../../domain/browser/remote-address'
import type { BrowserPermission } from '../../domain/browser/site-info'
import { isMagnified } from '../../domain/browser/zoom-overview'
import { fieldsOf } from '../../domain/plain-record'
import { parseWebAddress } from '../../domain/web-address'
import type { AppWindow } from '../../shell/app-window'
import type { BrowserPage, Load, PageEvent } from '../../shell/browser-page'
import { pageTools } from '../../shell/browser-pages'
import { createEvent } from '../../shell/subscription'
import { configureBrowserPasskeys, type PagePasskeys } from '../passkeys/browser-passkeys'
import { attachBrowserLogins, hideBrowserLogins } from '../passwords/browser-logins'
import { presentAddress } from '../previews/html-preview-server'
import { sendAppCommand } from '../windows/app-commands'
import { currentKeybindings, keybindingsChanged } from '../windows/command-keys'
import { commandOf, concernsPageAlone, type PageAction, pageKeys } from './page-keys'
import { SwipeNavigation } from './swipe-navigation'
import { isZoomCard, readZoomOverview } from './zoom-overview'

/** Many sites measure their viewport only while they start, so the first load waits until the pane keeps still. */
const INITIAL_NAVIGATION_SETTLE_MS = 120
/** A press may lead over several pages. A site or an agent that goes on and on would fill the history with its own. */
const MOST_VISITS_AT_ONCE = 10

type Without<Event, Key extends PropertyKey> = Event extends unknown ? Omit<Event, Key> : never
/** What a pane hears of its page. */
export type ViewEvent = Without<BrowserViewEvent, 'id'>

/** What a view needs of those around it. */
interface ViewSurroundings {
  tell(event: ViewEvent): void
  /** The site has opened another page. */
  adopt(page: BrowserPage, url: string, inBackground: boolean): void
  /** Another page has opened this one. */
  readonly isPopup: boolean
  /** Its user, an agent or its tab makes the page load. */
  loads(): void
  /** The page shows this address, or could not. It is led by its tab until somebody acts in it. */
  arrived(url: string, isLedByTab: boolean): void
  /** Somebody acts in the page. */
  led(): void
  visited(url: string, title: string, isUnasked: boolean): void
  /** Whether this port of this computer leads to another machine. */
  isRoute(port: number): boolean
  /** The page has ended by itself. */
  ended(): void
}

/** One page of a browser pane, with what the pane has asked of it. */
export class BrowserView {
  readonly id: string
  /** Of the machine whose tab this is. */
  readonly serviceId: string
  /** That machine is another computer. */
  readonly isRemote: boolean
  readonly window: AppWindow
  readonly page: BrowserPage
  /** What the present document has asked the user for. */
  readonly requested = new Set<BrowserPermission>()
  readonly #ended = createEvent()
  #around: ViewSurroundings
  #bounds: BrowserBounds | undefined
  #isVisible = false
  #isFinding = false
  /** What the page is named by until it shows something. Into a popup, the site that has opened it can write by then. */
  #firstURL = 'about:blank'
  /** To be loaded as soon as the pane keeps still. */
  #first: { url: string; begin(load: Promise<unknown>): void } | undefined
  #timer: NodeJS.Timeout | undefined
  #led: Promise<unknown> = Promise.resolve()
  /** A site may send the page on, at once or a moment later. Only its user or an agent makes it go its own way. */
  #isLedByTab = false
  /** The same when the newest load has begun. */
  #wasLedByTab = false
  /** How often it has left since its user has named an address. Only the first time leads there. */
  #departures = 0
  /** What has come since its user did anything here. */
  readonly #visits = new Set<string>()
  /** The next visit is what its user wants. Machines and pages can open tabs that nobody has asked for. */
  #isAsked: boolean
  #swipe: SwipeNavigation | undefined
  readonly #stopFollowingKeys: () => void
  #detachLogins: (() => void) | undefined
  readonly #passkeys: PagePasskeys

  constructor(id: string, serviceId: string, isRemote: boolean, page: BrowserPage, around: ViewSurroundings) {
    this.id = id
    this.serviceId = serviceId
    this.isRemote = isRemote
    this.#isAsked = !isRemote && !around.isPopup
    this.page = page
    this.window = page.window
    this.#around = around
    this.#stopFollowingKeys = keybindingsChanged(() => this.#takeKeys())
    this.#passkeys = configureBrowserPasskeys(page, () => this.#isVisible)
    page.follow(browserAnchor(id))
    this.#takeKeys()
  }

  /** The page has gone, by itself or with its pane. */
  get ended() {
    return this.#ended.on
  }

  /** From now on the window hears of the page. */
  listen(): void {
    this.page.events(event => this.#hear(event))
    pageTools(this.page).userInput(({ type, isInText }) => {
      this.#hearUser()
      if (type !== 'mouseWheel') this.tell({ type: 'pressed', isKey: type === 'keyDown', isInText })
    })
    this.#detachLogins = attachBrowserLogins(
      this.page,
      () => ({ bounds: this.#bounds, visible: this.#isVisible }),
      url => this.isMachinesOwn(url),
    )
  }

  snapshot(): BrowserViewSnapshot {
    const { loading, back, forward, devTools, failure, dialog } = this.page.state
    return {
      url: this.shownURL,
      loading,
      canGoBack: back,
      canGoForward: forward,
      devToolsOpen: devTools,
      // What the page asks, such as whether to send a form again, would stand unseen behind the pane's own words.
      loadError: dialog ? null : failure,
    }
  }

  /** The tab's address, which the page is led to when its pane has settled. */
  begin(url: string): void {
    this.#isLedByTab = true
    this.#firstURL = url
    this.#led = new Promise(resolve => {
      this.#first = { url, begin: resolve }
    })
    this.#schedule()
  }

  place(bounds: BrowserBounds): void {
    const earlier = this.#bounds
    const isSame =
      earlier &&
      (['x', 'y', 'width', 'height'] as const).every(
        side => Math.round(earlier[side]) === Math.round(bounds[side]),
      )
    if (isSame) return
    hideBrowserLogins(this.page)
    this.#bounds = bounds
    this.page.place(bounds)
    this.#schedule()
  }

  show(visible: boolean): void {
    this.#isVisible = visible
    if (!visible) {
      this.#swipe?.reset()
      hideBrowserLogins(this.page)
    }
    this.page.show(visible)
  }

  focus(): void {
    if (this.#isVisible) this.page.focus()
  }

  /** Where the user wants to go. */
  navigate(url: string): Promise<Load | undefined> {
    this.#hearUser()
    this.#departures = 0
    return this.lead(url)
  }

  /** Where an agent wants to go. */
  lead(url: string): Promise<Load | undefined> {
    this.takeLead()
    return this.#load(url)
  }

  /** Somebody acts in the page, and the tab follows wherever that leads. */
  takeLead(): void {
    this.#isLedByTab = false
    this.#around.led()
  }

  /** Somebody acts in this tab in another window, where a site that goes on by itself here must not lead them away. */
  leaveLead(): void {
    this.#isLedByTab = true
  }

  /** Where the tab leads. */
  follow(url: string): void {
    this.#isLedByTab = true
    this.#led = this.#load(url)
  }

  get isLedByTab(): boolean {
    return this.#isLedByTab
  }

  /** Settles when the page shows where its tab has led it last, or cannot. */
  get led(): Promise<unknown> {
    return this.#led
  }

  /** The page's machine can be reached again. */
  recover(): void {
    if (this.isRemote && this.page.state.failure) this.page.reload()
  }

  go(step: -1 | 1): void {
    this.#swipe?.reset()
    this.#go(step)
  }

  reload(fresh: boolean): void {
    this.#hearUser()
    this.takeLead()
    this.page.setZoom(1)
    this.#around.loads()
    this.page.reload(fresh)
  }

  find(text: string, forward: boolean, next: boolean): void {
    this.#setFinding(text !== '')
    this.page.find(text, { backwards: !forward, next })
  }

  get shownURL(): string {
    return this.page.state.url || this.#firstURL
  }

  /** Of the pane, in pixels of the window's page. */
  get width(): number {
    return this.#bounds?.width ?? 0
  }

  /** Whether the address looks like a program of this computer, and leads this page to one of another machine. */
  isMachinesOwn(url: string): boolean {
    const { hostname = '', port } = parseWebAddress(url) ?? {}
    return isOwnLoopback(hostname) && (this.isRemote || this.#around.isRoute(Number(port)))
  }

  /** Tells the page's pane something. */
  tell(event: ViewEvent): void {
    this.#around.tell(event)
  }

  close(): void {
    this.#forget()
    this.page.close()
  }

  #go(step: -1 | 1): void {
    this.#hearUser()
    this.takeLead()
    this.page.go(step)
  }

  #forget(): void {
    clearTimeout(this.#timer)
    this.#swipe?.forget()
    this.#stopFollowingKeys()
    this.#detachLogins?.()
    this.#passkeys.cancel()
    this.#ended.emit()
  }

  #schedule(): void {
    clearTimeout(this.#timer)
    const { url } = this.#first ?? {}
    if (url !== undefined) this.#timer = setTimeout(() => this.#load(url), INITIAL_NAVIGATION_SETTLE_MS)
  }

  #load(url: string): Promise<Load | undefined> {
    clearTimeout(this.#timer)
    this.#swipe?.reset()
    this.#around.loads()
    const load = this.page.load(presentAddress(url))
    this.#first?.begin(load)
    this.#first = undefined
    return load
  }

  #hear(event: PageEvent): void {
    const { tell } = this.#around
    switch (event.type) {
      case 'focus':
        tell({ type: 'focused' })
        break
      case 'found':
        tell({ type: 'find-result', activeMatchOrdinal: event.match, matches: event.matches })
        break
      case 'load':
        this.#hearLoad(event.load)
        break
      case 'moved':
        this.#arrive(event.url, this.#isLedByTab)
        break
      case 'wants':
        this.requested.add(event.right)
        break
      case 'devTools':
      case 'dialog':
        this.#tellState()
        break
      case 'leaving':
        this.#departures += 1
        if (this.#departures === 2) tell({ type: 'led-away' })
        break
      case 'popup':
        this.#around.adopt(event.page, event.url, event.inBackground)
        break
      case 'key':
        if (!event.isLeft || concernsPageAlone(event.name)) this.#obey(event.name)
        break
      case 'script':
        this.#passkeys.hear(event)
        if (event.name === USER_ACTION) this.takeLead()
        else if (event.top) this.#hearScript(event.name, event.value)
        break
      case 'scroll':
        this.#swipe ??= new SwipeNavigation(
          this.page,
          () => this.width,
          step => this.#go(step),
        )
        this.#swipe.hearScroll(event.phase)
        break
      case 'gone':
        this.#tellEnd(event.crashed)
    }
  }

  #hearLoad({ phase, url, failure }: Load): void {
    if (phase === 'begun') {
      this.requested.clear()
      this.#wasLedByTab = this.#isLedByTab
    }
    if (phase === 'over') this.#visit(url)
    if (phase === 'shown' || failure) this.#arrive(url, this.#isLedByTab && this.#wasLedByTab)
    else this.#tellState()
  }

  #hearUser(): void {
    this.#visits.clear()
    this.#isAsked = true
  }

  #visit(url: string): void {
    if (this.#visits.has(url) || this.#visits.size === MOST_VISITS_AT_ONCE) return
    this.#visits.add(url)
    this.#around.visited(url, this.page.state.title, !this.#isAsked)
    this.#isAsked = false
  }

  #arrive(url: string, isLedByTab: boolean): void {
    this.#tellState()
    this.#around.arrived(url, isLedByTab)
  }

  #tellState(): void {
    this.#around.tell({ type: 'changed', page: this.snapshot() })
  }

  #hearScript(name: string, value: unknown): void {
    switch (name) {
      case NAVIGATION_WHEEL:
        if (this.#isVisible) this.#swipe?.hearWheel(value)
        break
      case ZOOM_OVERVIEW:
        this.#hearZoomOverview(value)
        break
      case RELOADED:
        // Chromium brings back the zoom that the page had before.
        this.page.setZoom(1)
        this.page.magnify(1)
    }
  }

  #hearZoomOverview(value: unknown): void {
    const { geometry, picture } = fieldsOf(value)
    const overview = readZoomOverview(geometry)
    if (!overview) return
    this.page.showCard(isMagnified(overview) && isZoomCard(picture) ? picture : null)
    this.#around.tell({ type: 'zoom-overview', overview })
  }

  /** A page that has crashed is there still, and loads again. */
  #tellEnd(crashed: boolean): void {
    if (crashed) {
      this.#passkeys.cancel()
      this.#tellState()
      return
    }
    this.#forget()
    this.#around.ended()
  }

  #takeKeys(): void {
    this.page.rules({ keys: pageKeys(currentKeybindings(), this.#isFinding) })
  }

  #setFinding(on: boolean): void {
    if (on === this.#isFinding) return
    this.#isFinding = on
    this.#takeKeys()
  }

  #obey(name: string): void {
    const command = commandOf(name)
    if (command) {
      this.window.focusPage()
      sendAppCommand(this.window, command)
    } else this.#act(name as PageAction)
  }

  #act(action: PageAction): void {
    const { page, window } = this
    const { tell } = this.#around
    switch (action) {
      case 'close-find':
        this.find('', true, false)
        tell({ type: 'close-find-requested' })
        break
      case 'developer-tools':
        void page.toggleDevTools()
        break
      case 'zoom-in':
        page.setZoom(nextBrowserZoomFactor(page.state.zoom, -1))
        break
      case 'zoom-out':
        page.setZoom(nextBrowserZoomFactor(page.state.zoom, 1))
        break
      case 'actual-size':
        page.setZoom(1)
        break
      case 'reload':
        this.reload(false)
        break
      case 'reload-fresh':
        this.reload(true)
        break
      case 'find':
        // Its field belongs to the window's page, as the address does.
        window.focusPage()
        tell({ type: 'find-requested' })
        break
      case 'address':
        window.focusPage()
        tell({ type: 'address-focus-requested' })
        break
      case 'back':
        this.go(-1)
        break
      case 'forward':
        this.go(1)
    }
  }
}
