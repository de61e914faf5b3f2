import { createStore } from 'zustand/vanilla'
import type { BrowserLoadError } from '../../../../domain/browser/browser-load-error'
import type { BrowserStorageScope } from '../../../../domain/browser/browser-profiles'
import { connectedAgentPane } from '../../../../domain/browser/browser-tab'
import type {
  BrowserBounds,
  BrowserViewEvent,
  BrowserViewSnapshot,
} from '../../../../domain/browser/browser-view'
import type { ZoomOverviewGeometry } from '../../../../domain/browser/zoom-overview'
import { shownErrorMessage } from '../../../../domain/error-message'
import { carriesLogin, withoutLogin } from '../../../../domain/web-address'
import { t } from '../../../../locales/i18n'
import { machineOwnAddress } from '../../../model/machines/machine-address'
import { frontLeafId } from '../../../model/selection/front-view'
import { leaveClosedSite, returnKeyboard } from '../../../model/selection/leaf-keyboard'
import { hearTyping } from '../../../model/selection/typing-pause'
import { focusWorkbenchLeaf } from '../../../model/selection/workbench-groups'
import { followWritingIn } from '../../../model/selection/written-field'
import { connectedServiceId } from '../../../model/state/selectors'
import { shell } from '../../../model/state/shell-store'
import { browserTab, browserTabs, closeBrowserTab, followBrowserPage } from '../tabs/browser-tabs'
import { isInSite, isKeyboardInSite, openPopupView } from '../tabs/open-browser-view'

interface PageStatus {
  /** False until the core has made the page. */
  isThere: boolean
  url: string
  isLoading: boolean
  canGoBack: boolean
  canGoForward: boolean
  areToolsOpen: boolean
  /** Why there is nothing from `url` to show. */
  loadError: BrowserLoadError | null
  /** The failed address is being tried once more. */
  isRetrying: boolean
  /** What stands in the address bar in place of the page's address. */
  typedAddress: string | null
  isFinding: boolean
  /** Counts how often the find bar was asked for. */
  findOpenings: number
  matches: { current: number; total: number }
  /** What has gone wrong last. It stays until the user takes it away. */
  message: string | null
  /** Which part of the document is in view. */
  zoomOverview: ZoomOverviewGeometry | null
  /** The user has taken the page over from its agent. */
  isAgentPaused: boolean
  /** What the agent has given to the page a moment ago. */
  attachedFiles: readonly AttachedFile[]
}

export interface AttachedFile {
  name: string
  size: number
}

const NO_MATCHES = { current: 0, total: 0 }

const NOTHING: PageStatus = {
  isThere: false,
  url: 'about:blank',
  isLoading: false,
  canGoBack: false,
  canGoForward: false,
  areToolsOpen: false,
  loadError: null,
  isRetrying: false,
  typedAddress: null,
  isFinding: false,
  findOpenings: 0,
  matches: NO_MATCHES,
  message: null,
  zoomOverview: null,
  isAgentPaused: false,
  attachedFiles: [],
}

/** Pages that a site has opened, until a pane has shown them. */
const popupIds = new Set<string>()

/** A shorter flash of "Trying again" would look as if nothing had been tried. */
const SHORTEST_RETRY_MS = 900
const ATTACHED_FILES_MS = 6000

/**
 * The page of one browser tab, for as long as the tab is open here. Its pane comes and goes with the workspace, and
 * the site lives on meanwhile.
 */
export class TabPage {
  readonly status = createStore<PageStatus>(() => NOTHING)
  readonly #id: string
  #storageKey = ''
  /** The core has made the page, which lives on while no pane stands around it. */
  #isOpen = false
  /** The terminal pane whose agent has the page. */
  #agentPaneId: string | null = null
  /** A pane shows it now. */
  #isShown = false
  /** A still picture of it stands in its place. */
  #isUnderReview = false
  #isVisible = false
  #retryStart = 0
  #retryTimer: ReturnType<typeof setTimeout> | undefined
  #filesTimer: ReturnType<typeof setTimeout> | undefined

  constructor(id: string) {
    this.#id = id
    const tab = browserTab(id)
    this.status.setState({ url: tab?.pageURL ?? tab?.url ?? NOTHING.url })
  }

  /** Makes the page as soon as the element has a size, and hides it when the returned function is called. */
  standIn(viewport: HTMLElement, storage: BrowserStorageScope): () => void {
    const ending = new AbortController()
    let isAskedFor = false
    const sizes = new ResizeObserver(() => {
      const bounds = boundsOf(viewport)
      if (bounds.width <= 0 || bounds.height <= 0) return
      if (isAskedFor) quilfen.setBrowserViewBounds(this.#id, bounds).catch(ignore)
      else void this.#create(bounds, storage, ending.signal)
      isAskedFor = true
    })
    sizes.observe(viewport)
    return () => {
      ending.abort()
      sizes.disconnect()
      this.#change({ isThere: false })
      // The next page, such as that of another profile, begins hidden.
      this.#applyVisibility()
    }
  }

  show(isShown: boolean): void {
    this.#isShown = isShown
    this.#applyVisibility()
  }

  setUnderReview(isUnderReview: boolean): void {
    this.#isUnderReview = isUnderReview
    this.#applyVisibility()
  }

  /** The agent that the tab names sees and uses the page while both live, wherever the user looks. */
  followAgent(): void {
    const tab = browserTab(this.#id)
    const isConnected = tab !== undefined && connectedServiceId(shell.getState()) === tab.serviceId
    const paneId = isConnected && this.#isOpen ? connectedAgentPane(tab) : null
    if (paneId === this.#agentPaneId) return
    this.#agentPaneId = paneId
    if (paneId === null) this.#change({ isAgentPaused: false })
    quilfen.setBrowserAgentControl(this.#id, paneId).catch(failure => {
      if (paneId !== null && paneId === this.#agentPaneId) this.tellFailure(failure)
    })
  }

  handBackToAgent(): void {
    quilfen.resumeBrowserAgentControl(this.#id).catch(this.tellFailure)
  }

  /** Goes where the user wants. */
  navigate(url: string): void {
    if (!isPageURL(url)) return
    const machineOwn = machineOwnAddress(url)
    if (machineOwn && carriesLogin(machineOwn)) {
      this.tellFailure(new Error('Detected URL is not routable.'))
      return
    }
    // The field names it until the page has come, or anything else in its place.
    this.#change({ typedAddress: withoutLogin(url), isLoading: true })
    if (this.status.getState().loadError) this.#startRetry()
    quilfen.navigateBrowserView(this.#id, url).catch(() => this.#endRetryInTime())
  }

  /** Loads the page anew, or tries the address again that could not be loaded. */
  reload(ignoresCache = false): void {
    if (this.status.getState().loadError) this.#startRetry()
    quilfen.reloadBrowserView(this.#id, ignoresCache).catch(() => this.#endRetryInTime())
  }

  goBack(): void {
    quilfen.goBackBrowserView(this.#id).catch(ignore)
  }

  goForward(): void {
    quilfen.goForwardBrowserView(this.#id).catch(ignore)
  }

  /** Shows the page in the system's browser, for which a machine's own page is at this computer's end of the route. */
  async openOutside(): Promise<void> {
    const { url, route } = await quilfen.getBrowserSiteInfo(this.#id)
    if (machineOwnAddress(url) && !route) throw new Error('The browser route is no longer available.')
    const { pathname, search, hash } = new URL(url)
    await quilfen.openExternalURL(route ? `${route.localOrigin}${pathname}${search}${hash}` : url)
  }

  async toggleTools(): Promise<void> {
    this.#change({ areToolsOpen: await quilfen.toggleBrowserDevTools(this.#id) })
  }

  find(text: string, direction: 1 | -1, isNext: boolean): void {
    if (text === '') this.#change({ matches: NO_MATCHES })
    quilfen.findInBrowserView(this.#id, text, direction === 1, isNext).catch(ignore)
  }

  openFind(): void {
    this.#change({ isFinding: true, findOpenings: this.status.getState().findOpenings + 1 })
  }

  closeFind(): void {
    this.#change({ isFinding: false, matches: NO_MATCHES })
    quilfen.stopFindingInBrowserView(this.#id).catch(ignore)
    this.focus()
  }

  /** Puts the keyboard into the site, or onto the button that tries it again. */
  focus(): void {
    viewportOf(this.#id)?.focus({ preventScroll: true })
  }

  /** The viewport has the keyboard for what stands in it, which may have come only now. */
  passKeyboardOn(): void {
    const viewport = viewportOf(this.#id)
    if (!viewport || document.activeElement !== viewport) return
    if (this.status.getState().loadError)
      viewport.querySelector<HTMLElement>('.browser-load-error button')?.focus()
    if (!this.#isVisible) return
    // The site takes it a moment later, and only if the user has not gone elsewhere by then.
    quilfen.focusBrowserView(this.#id).catch(ignore)
  }

  typeAddress(typedAddress: string | null): void {
    this.#change({ typedAddress })
  }

  dismissMessage(): void {
    this.#change({ message: null })
  }

  /** `otherwise` is for a failure without words. */
  readonly tellFailure = (failure: unknown, otherwise = t('browser.review.errors.action')): void => {
    this.#change({ message: shownErrorMessage(failure) || otherwise })
  }

  hear(event: BrowserViewEvent): void {
    switch (event.type) {
      case 'focused':
        // Late news of a page that has given way must not bring it back.
        if (this.#isShown && isKeyboardInSite(this.#id)) focusWorkbenchLeaf(this.#id)
        break
      case 'pressed':
        if (event.isKey) hearTyping()
        if (event.isInText !== undefined) followWritingIn(this.#id, event.isInText)
        break
      case 'changed':
        this.#follow(event.page)
        break
      case 'led-away':
        // The site could hold up its own load, and stand under the name of another one for as long as it likes.
        if (!isAddressTyped(this.#id)) this.#change({ typedAddress: null })
        break
      case 'open-requested':
        this.#openPopup(event.url, event.childId, event.inBackground)
        break
      case 'close-requested':
        this.#closeWithSite()
        break
      case 'find-requested':
        this.openFind()
        break
      case 'close-find-requested':
        this.#change({ isFinding: false, matches: NO_MATCHES })
        break
      case 'find-result':
        this.#change({ matches: { current: event.activeMatchOrdinal, total: event.matches } })
        break
      case 'address-focus-requested':
        selectAddress(this.#id)
        break
      case 'zoom-overview':
        this.#change({ zoomOverview: event.overview })
        break
      case 'agent-control':
        this.#change({ isAgentPaused: event.paused })
        break
      case 'agent-upload':
        this.#change({ attachedFiles: event.files })
        clearTimeout(this.#filesTimer)
        this.#filesTimer = setTimeout(() => this.#change({ attachedFiles: [] }), ATTACHED_FILES_MS)
    }
  }

  async #create(bounds: BrowserBounds, storage: BrowserStorageScope, signal: AbortSignal): Promise<void> {
    const tab = browserTab(this.#id)
    if (!tab) return
    const storageKey = JSON.stringify(storage)
    const address = popupIds.has(this.#id) ? null : tab.url
    // Another profile has another page.
    if (storageKey !== this.#storageKey)
      this.#change({ ...NOTHING, url: address ?? NOTHING.url, isLoading: true })
    this.#storageKey = storageKey
    try {
      if (tab.previewedPath) await quilfen.htmlPreviewURL(tab.previewedPath, tab.url).catch(ignore)
      const page = await quilfen.createBrowserView(this.#id, address, bounds, storage)
      popupIds.delete(this.#id)
      this.#isOpen = true
      // Another window may have given its own page to the agent meanwhile.
      this.#agentPaneId = null
      this.followAgent()
      if (signal.aborted) return
      this.#change({ isThere: true })
      this.#follow(page)
    } catch (failure) {
      if (!signal.aborted) this.tellFailure(failure)
    }
  }

  #follow({ url, loading, canGoBack, canGoForward, devToolsOpen, loadError }: BrowserViewSnapshot): void {
    const isOther = url !== this.status.getState().url
    const hasArrived = !loading || isOther
    if (loading || isOther) followWritingIn(this.#id, false)
    if (hasArrived && !isAddressTyped(this.#id)) this.#change({ typedAddress: null })
    this.#change({ url, isLoading: loading, canGoBack, canGoForward, areToolsOpen: devToolsOpen, loadError })
    followBrowserPage(this.#id, url)
    if (!loadError) this.#endRetry()
    else if (!loading) this.#endRetryInTime()
    this.#applyVisibility()
  }

  #openPopup(url: string, id: string, inBackground: boolean): void {
    const tab = browserTab(this.#id)
    if (!tab) return
    popupIds.add(id)
    // It goes on loading, and may be over, before anybody has seen it.
    if (openPopupView(tab, url, id, inBackground)) tabPage(id)
    else quilfen.destroyBrowserView(id).catch(ignore)
  }

  #closeWithSite(): void {
    const wasInFront = frontLeafId(shell.getState()) === this.#id
    closeBrowserTab(this.#id)
    if (wasInFront) leaveClosedSite()
  }

  #applyVisibility(): void {
    const { isThere, loadError } = this.status.getState()
    const isVisible = isThere && this.#isShown && !this.#isUnderReview && loadError === null
    if (isVisible === this.#isVisible) return
    this.#isVisible = isVisible
    const settleKeyboard = () => {
      returnKeyboard()
      this.passKeyboardOn()
    }
    // Chromium tells nobody that a hidden site has lost the keyboard.
    quilfen.setBrowserViewVisible(this.#id, isVisible).then(settleKeyboard, ignore)
  }

  #startRetry(): void {
    clearTimeout(this.#retryTimer)
    this.#retryStart = Date.now()
    this.#change({ isRetrying: true })
  }

  #endRetryInTime(): void {
    const remaining = this.#retryStart + SHORTEST_RETRY_MS - Date.now()
    clearTimeout(this.#retryTimer)
    this.#retryTimer = setTimeout(() => this.#endRetry(), Math.max(0, remaining))
  }

  #endRetry(): void {
    clearTimeout(this.#retryTimer)
    this.#change({ isRetrying: false })
  }

  #change(change: Partial<PageStatus>): void {
    this.status.setState(change)
  }
}

const pages = new Map<string, TabPage>()
let areFollowed = false

/** The page of an open tab. */
export function tabPage(id: string): TabPage {
  if (!areFollowed) followPages()
  const page = pages.get(id) ?? new TabPage(id)
  pages.set(id, page)
  return page
}

function followPages(): void {
  areFollowed = true
  quilfen.onBrowserViewEvent(event => {
    const page = pages.get(event.id)
    if (page) page.hear(event)
    // Its tab has closed at that moment, and nobody would ever see or end the new page.
    else if (event.type === 'open-requested') quilfen.destroyBrowserView(event.childId).catch(ignore)
  })
  // A site hears nothing of a press on what stands above it, such as its own question.
  addEventListener('pointerdown', ({ target }) => {
    for (const id of pages.keys()) {
      if (!isInSite(target as Element, id)) continue
      // Whoever has answered that may go on typing elsewhere.
      hearTyping()
      focusWorkbenchLeaf(id)
    }
  })
  browserTabs.subscribe(({ tabs }) => {
    const openIds = new Set(tabs.map(({ id }) => id))
    for (const id of pages.keys()) if (!openIds.has(id)) pages.delete(id)
    followAgents()
  })
  shell.subscribe(connectedServiceId, followAgents)
}

function followAgents(): void {
  for (const page of pages.values()) page.followAgent()
}

/** Puts the keyboard into the address bar of a pane, over the whole address. */
export function selectAddress(id: string): void {
  document.querySelector<HTMLInputElement>(`${leafSelector(id)} .browser-address input`)?.select()
}

/** The user writes there, and what they write stays. */
function isAddressTyped(id: string): boolean {
  return document.activeElement?.matches(`${leafSelector(id)} .browser-address input`) ?? false
}

function viewportOf(id: string): HTMLElement | null {
  return document.querySelector<HTMLElement>(`${leafSelector(id)} .browser-viewport`)
}

function leafSelector(id: string): string {
  return `[data-workbench-leaf-id="${CSS.escape(id)}"]`
}

function isPageURL(url: string): boolean {
  return /^(https?:|about:blank$)/i.test(url)
}

function boundsOf(element: HTMLElement): BrowserBounds {
  const { x, y, width, height } = element.getBoundingClientRect()
  return { x, y, width, height }
}

/** The page may have gone, and what was asked of it is of no use any more. */
function ignore(): void {}
