import type { LoginPopupModel } from '../../../domain/passwords/login-messages'
import type { Box } from '../../box'
import { askCore } from '../core-connection'
import type { PageUser } from '../frame-report'
import { element } from '../front/element'
import { modifierBits } from '../modifier-bits'
import { setup } from '../setup'
import type {
  PointerPress,
  SiteActions,
  SiteCaller,
  SiteLogin,
  SiteNotice,
  SitePlace,
  SitePopup,
  SiteStyle,
  Spot,
} from '../site-messages'
import { PREPARED_QUESTION, PRINT_QUESTION } from '../site-report'
import type {
  AuthRequiredEvent,
  ControlledFrame,
  LoadAbortEvent,
  NewWindowEvent,
  SiteDialogEvent,
  SitePermissionEvent,
  SitePermissionRequest,
  SiteRequestEvent,
} from './controlled-frame'
import { BrowserLoginPopup } from './login-popup'
import { SiteCallers } from './site-callers'
import { SiteDialogs } from './site-dialogs'
import {
  giveUsersKeyboard,
  isFreeForSite,
  lastPressInPage,
  lendKeyboard,
  notePress,
  noteSite,
  returnKeyboard,
  returnToSite,
  takeFromSite,
  usersKeyboardFrom,
} from './users-keyboard'

type Listener = (event: never) => void
/** Shows what the site opens, if it may open anything. */
type OpenPopup = (event: NewWindowEvent, popup: SitePopup) => Promise<void>

/** Kept when their element goes, for the same reason as the site's questions. */
const wishes = new Map<number, SitePermissionRequest>()
let lastWish = 0

/** A browser page as the window's page shows it: the site, and above it what the site asks the user. */
export class SiteElement implements SiteActions {
  readonly frame: ControlledFrame
  readonly #box = element('div', { className: 'shell-site' })
  readonly #card = element('img', { alt: '', hidden: true })
  readonly #dialogs: SiteDialogs
  readonly #tell: (notice: SiteNotice) => void
  readonly #openPopup: OpenPopup
  readonly #mayPrint: (isPrepared: boolean) => Promise<boolean>
  readonly #mayAnswer: (url: string) => Promise<boolean>
  readonly #findHost: () => Promise<string | undefined>
  readonly #findUser: () => Promise<PageUser | undefined>
  #stopAnswering = () => {}
  #stopWatchingForms = () => {}
  readonly #callers: SiteCallers
  #restoreKeyboard = async () => {}
  #logins: BrowserLoginPopup | undefined
  #hasAborted = false
  /** Of the request for the document that is on its way; empty until that is heard. Nothing while none is. */
  #nextMethod: string | undefined
  #method = ''
  /** Settles when the newest popup has its element, or was refused. */
  #popupOpened = Promise.resolve()
  #host = 'about:blank'
  /** Of the whole page; null for what is no web page. */
  #origin: string | null = null

  constructor(
    layer: HTMLElement,
    partition: string,
    tell: (notice: SiteNotice) => void,
    openPopup: OpenPopup,
    mayPrint: (isPrepared: boolean) => Promise<boolean>,
    mayAnswer: (url: string) => Promise<boolean>,
    findHost: () => Promise<string | undefined>,
    findUser: () => Promise<PageUser | undefined>,
  ) {
    this.#tell = tell
    this.#openPopup = openPopup
    this.#mayPrint = mayPrint
    this.#mayAnswer = mayAnswer
    this.#findHost = findHost
    this.#findUser = findUser
    this.frame = element('controlledframe', { partition, tabIndex: -1, role: 'group' })
    // Tab comes here from where the page shows the site, which leads it back there from the edges.
    const edge = () => element('i', { className: 'shell-site-edge', tabIndex: 0, ariaHidden: 'true' })
    this.#box.append(edge(), this.frame, this.#card, edge())
    this.#dialogs = new SiteDialogs(
      this.#box,
      () => this.standing(),
      () => this.focus(),
    )
    this.#listen()
    this.#answerLogins(partition)
    this.#watchForms()
    this.#callers = new SiteCallers(this.frame, () => this.#origin)
    layer.append(this.#box)
  }

  style({ box, anchor, shown, painting }: SiteStyle): void {
    const { style, classList } = this.#box
    if (box) {
      for (const side of ['x', 'y', 'width', 'height'] as const) {
        style.setProperty(`--${side}`, `${box[side]}px`)
      }
    }
    if (anchor !== undefined) {
      style.setProperty('position-anchor', anchor)
      classList.add('has-anchor')
    }
    if (shown !== undefined) classList.toggle('is-shown', shown)
    if (painting !== undefined) classList.toggle('is-painting', painting)
    // The site learns its size from the layout, and may be loaded as soon as this has been answered.
    if (box || anchor !== undefined) this.frame.getBoundingClientRect()
    // A hidden element keeps the keyboard otherwise.
    if (shown === false && document.activeElement === this.frame) this.frame.blur()
  }

  standing(): SitePlace {
    const isShown = this.#box.classList.contains('is-shown')
    return {
      isShown: isShown && this.#box.checkVisibility({ visibilityProperty: true }),
      keyboard: usersKeyboardFrom(this.#box),
    }
  }

  async focus(): Promise<void> {
    if (!this.standing().isShown || !isFreeForSite()) return
    // A site that asks something hears no keys.
    await (this.#dialogs.focus() ?? returnToSite(this.frame))
  }

  readonly takeFiles = (paths: string[], x: number, y: number): void => {
    this.#tell({ type: 'files', paths, ...this.#placeInSite(x, y) })
  }

  letGo(event: PointerEvent, lostPress?: Spot): void {
    this.#tell({ type: 'let-go', ...this.#pressOf(event), lostPress })
  }

  #passOn(step: 'mousePressed' | 'mouseReleased', event: PointerEvent): void {
    this.#tell({ type: 'press', step, ...this.#pressOf(event) })
  }

  #pressOf(event: PointerEvent): PointerPress {
    const { button, clientX, clientY } = event
    return { button, modifiers: modifierBits(event), ...this.#placeInSite(clientX, clientY) }
  }

  #placeInSite(x: number, y: number): Spot {
    const { left, top } = this.frame.getBoundingClientRect()
    return { x: (x - left) * setup.scale, y: (y - top) * setup.scale }
  }

  borrowKeyboard(areKeysAdrift: boolean): Promise<void> {
    return lendKeyboard(this.frame, areKeysAdrift)
  }

  returnKeyboard(): Promise<void> {
    return returnKeyboard(this.frame)
  }

  keepKeyboard(pressedAt: number): boolean {
    if (lastPressInPage() > pressedAt) return false
    void giveUsersKeyboard(this.frame)
    return true
  }

  withholdKeyboard(): boolean {
    if (this.standing().keyboard !== 'here') return false
    // Anywhere else an input method would keep the keys, and make a text of them that nobody gets.
    const holder = element('input', { className: 'shell-key-holder', type: 'password', tabIndex: -1 })
    this.#box.append(holder)
    const returnKeyboard = takeFromSite(holder)
    this.#restoreKeyboard = async () => {
      const isLeft = usersKeyboardFrom(holder) !== 'here'
      holder.remove()
      if (!isLeft) await returnKeyboard()
    }
    return true
  }

  async restoreKeyboard(): Promise<boolean> {
    await this.#restoreKeyboard()
    return usersKeyboardFrom(this.#box) === 'here'
  }

  notePress(pressedAt: number): void {
    void notePress(this.frame, pressedAt)
  }

  noteKeyboard(): void {
    void noteSite(this.frame)
  }

  async askForDownloads(origin: string): Promise<boolean | undefined> {
    return this.#isOf(origin) ? this.#whileAsked(this.#dialogs.askForDownloads(this.#name())) : undefined
  }

  async askForPrograms(origin: string): Promise<boolean | undefined> {
    return this.#isOf(origin) ? this.#dialogs.askForPrograms(this.#name()) : undefined
  }

  /** What questions call the site. A page without an address of its own belongs to the site that has made it. */
  async #name(): Promise<string> {
    return this.#origin ? this.#host : (await this.#findHost()) || this.#host
  }

  /** The core may not know yet that another site has come, which would be named in the question. */
  #isOf(origin: string): boolean {
    return origin === (this.#origin ?? 'null')
  }

  askedBy(): string {
    return this.#method
  }

  askToSendAgain(): Promise<boolean | undefined> {
    return this.#whileAsked(this.#dialogs.askToSendAgain(this.#name()))
  }

  /** An agent must not go on below the question, which would go with the page. */
  async #whileAsked<Answer>(answer: Promise<Answer>): Promise<Answer> {
    this.#tell({ type: 'dialog', on: true })
    const given = await answer
    this.#tell({ type: 'dialog', on: false })
    return given
  }

  reload(): void {
    this.frame.reload()
  }

  /** The element's own zoom would change all pages of the same host, and end with the host. */
  zoom(factor: number): void {
    this.frame.style.zoom = String(factor)
  }

  card(picture: string | null): void {
    this.#card.hidden = picture === null
    this.#card.srcset = picture === null ? '' : `${picture} 2x`
  }

  clearCache(): Promise<void> {
    return this.frame.clearData({ since: 0 }, { cache: true })
  }

  /** Leaves the keyboard to the site, in which the user may type on: a second step often follows a sign-in. */
  showLogins(model: LoginPopupModel, box: Box): void {
    this.#logins ??= new BrowserLoginPopup(
      this.#box,
      choice => this.#tell({ type: 'login', choice }),
      () => {
        // To the document, the site has never lost it.
        this.frame.blur()
        this.focus()
      },
    )
    this.#logins.update(model)
    this.#logins.place(box)
  }

  showLoginError(text: string): void {
    this.#logins?.error(text)
  }

  hideLogins(): void {
    const hadKeyboard = this.#logins?.hasKeyboard
    this.#logins?.close()
    this.#logins = undefined
    if (hadKeyboard) this.focus()
  }

  async decide(wish: number, isAllowed: boolean): Promise<void> {
    if (!this.frame.isConnected) return
    const request = wishes.get(wish)
    wishes.delete(wish)
    if (!isAllowed) return request?.deny()
    request?.allow()
    await this.catchUp()
  }

  async catchUp(): Promise<void> {
    // Any answer would do. An element that has gone never gives one.
    if (this.frame.isConnected) await this.frame.getZoom()
  }

  async hasAborted(): Promise<boolean> {
    await this.catchUp()
    return this.#hasAborted
  }

  async callersOf(method: string, url: string): Promise<SiteCaller[]> {
    await this.catchUp()
    return this.#callers.of(method, url)
  }

  close(): void {
    // Nobody could ask this page for it any more.
    void this.returnKeyboard()
    this.#stopAnswering()
    this.#stopWatchingForms()
    this.#callers.close()
    this.#box.remove()
  }

  /**
   * Answers the logins of documents. The Fetch domain of the protocol could do so too, but then Chromium leads every
   * request of the site through its main thread, and pages load half as fast. What scripts fetch gets none: each request
   * would ask its own question, and a page can send them without end.
   */
  #answerLogins(partition: string): void {
    const interceptor = this.frame.request.createWebRequestInterceptor({
      urlPatterns: ['*://*/*'],
      resourceTypes: ['main-frame', 'sub-frame'],
      blocking: true,
    })
    /** By the requests that wait for a login. */
    const refusals = new Map<string, AbortController>()
    const answer = (event: Event) => {
      const wanted = event as AuthRequiredEvent
      const refusal = new AbortController()
      refusals.set(wanted.request.id, refusal)
      // No site ever gets what the proxy gets, whatever it calls itself.
      const asked = wanted.response.auth.isProxy
        ? (askCore('shell:proxy-login', partition) as Promise<SiteLogin>)
        : this.#whileAsked(
            this.#dialogs.askForLogin(URL.parse(wanted.request.url)?.host ?? '', refusal.signal),
          )
      const login = new Promise<SiteLogin>(resolve => {
        const refuse = () => refusal.abort()
        asked
          .then(given => (given ? resolve(given) : refuse()), refuse)
          .finally(() => refusals.delete(wanted.request.id))
      })
      // Once it is aborted, Chromium shows what the server says to those without a login.
      wanted.setCredentials(login, { signal: refusal.signal })
    }
    // A frame that asks can go at any moment.
    const hearEnd = (failed: Event) => refusals.get((failed as SiteRequestEvent).request.id)?.abort()
    interceptor.addEventListener('authrequired', answer)
    interceptor.addEventListener('erroroccurred', hearEnd)
    // Chromium keeps all that these know until they are removed, and takes no signal for it.
    this.#stopAnswering = () => {
      interceptor.removeEventListener('authrequired', answer)
      interceptor.removeEventListener('erroroccurred', hearEnd)
    }
  }

  /** A frame from another site can send one for the whole page, and a server can have it sent on, or lead to a page. */
  #watchForms(): void {
    const interceptor = this.frame.request.createWebRequestInterceptor({
      urlPatterns: ['*://*/*'],
      resourceTypes: ['main-frame'],
    })
    const hear = (sent: Event) => {
      this.#nextMethod = (sent as SiteRequestEvent).request.method
    }
    interceptor.addEventListener('sendheaders', hear)
    this.#stopWatchingForms = () => interceptor.removeEventListener('sendheaders', hear)
  }

  /** Chromium waits for the core to decide. */
  #keepWish(event: SitePermissionEvent): number {
    event.preventDefault()
    wishes.set(++lastWish, event.request)
    return lastWish
  }

  #listen(): void {
    const on = (type: string, listener: Listener) => this.frame.addEventListener(type, listener as never)
    // Chromium gives a site no presses before it has drawn it, which takes a moment when it comes in front. Until then, the
    // one end of a press may come here, and the other there.
    let isPassedOn = false
    on('pointerdown', (event: PointerEvent) => {
      isPassedOn = true
      this.#passOn('mousePressed', event)
    })
    on('pointerup', (event: PointerEvent) => {
      if (isPassedOn) this.#passOn('mouseReleased', event)
      isPassedOn = false
    })
    on('loadcommit', ({ url, isTopLevel }: { url: string; isTopLevel: boolean }) => {
      if (!isTopLevel) return
      // This comes also for another place in the same document.
      this.#method = this.#nextMethod ?? this.#method
      this.#nextMethod = undefined
      this.#host = URL.parse(url)?.host || url
      this.frame.ariaLabel = this.#host
      this.#origin = /^https?:/i.test(url) ? new URL(url).origin : null
      this.#callers.noteDocument()
      this.#dialogs.endAll()
    })
    // An answer after its process has gone, at the next load, would end the whole browser.
    on('exit', () => this.#dialogs.endAll())
    on('loadstart', ({ isTopLevel }: { isTopLevel: boolean }) => {
      if (!isTopLevel) return
      this.#hasAborted = false
      this.#nextMethod = ''
      // A site that waits for an answer would keep the next one from coming.
      this.#dialogs.endAll()
    })
    on('loadabort', ({ url, code, reason, isTopLevel }: LoadAbortEvent) => {
      if (!isTopLevel) return
      // After any other failure a page of Chromium's own comes.
      this.#hasAborted = reason === 'ERR_ABORTED'
      if (this.#hasAborted) this.#nextMethod = undefined
      this.#tell({ type: 'aborted', url, code, reason })
    })
    on('close', async () => {
      // Without this element, Chromium would close what has none of its own yet.
      await this.#popupOpened
      this.#tell({ type: 'closed' })
      this.close()
    })
    on('newwindow', (event: NewWindowEvent) => {
      // Until it has passed the gate, what the site opens waits, and so can open nothing itself.
      event.preventDefault()
      const { targetUrl: url, windowOpenDisposition: disposition } = event
      this.#popupOpened = this.#openPopup(event, { url, disposition, place: this.standing() })
    })
    on('dialog', (event: SiteDialogEvent) => {
      event.preventDefault()
      const { messageText, url } = event
      const mayAnswer = this.#mayAnswer(url)
      if (messageText === PRINT_QUESTION || messageText === PREPARED_QUESTION) {
        this.#dialogs.answer(event, mayAnswer, this.#mayPrint(messageText === PREPARED_QUESTION))
        return
      }
      this.#tell({ type: 'dialog', on: true })
      void this.#dialogs
        .show(this.#name(), this.#findUser(), event, mayAnswer)
        .then(() => this.#tell({ type: 'dialog', on: false }))
    })
    on('permissionrequest', (event: SitePermissionEvent) => {
      const { permission, request } = event
      const wish = this.#keepWish(event)
      if (permission === 'download') {
        this.#tell({ type: 'download', wish, place: this.standing() })
      } else if (permission === 'media') {
        const origin = URL.parse(request.url)?.origin ?? ''
        this.#tell({ type: 'wish', number: wish, origin, isOfTop: origin === this.#origin })
      } else {
        // Only in the site's own storage. Every browser grants that.
        void this.decide(wish, permission === 'filesystem')
      }
    })
  }
}
