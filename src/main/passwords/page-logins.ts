import { asOne } from '../../domain/as-one'
import type { BrowserBounds } from '../../domain/browser/browser-view'
import {
  LOGIN_AUTOMATED,
  LOGIN_AVAILABLE,
  LOGIN_FILL,
  LOGIN_PAGE,
  type LoginAvailable,
  type LoginFill,
  type LoginPageMessage,
  type LoginPopupChoice,
  type LoginPopupModel,
} from '../../domain/passwords/login-messages'
import { secureOrigin } from '../../domain/passwords/login-origin'
import { popupBox } from '../../domain/passwords/popup-box'
import { readPageMessage } from '../../domain/passwords/read-page-message'
import type { ListedLogin, LoginInput } from '../../domain/passwords/saved-login'
import { parseWebAddress } from '../../domain/web-address'
import { t } from '../../locales/i18n'
import type { BrowserPage, PageEvent } from '../../shell/browser-page'
import type { Off } from '../../shell/subscription'
import type { BrowserCredentialStore } from './browser-credential-store'

const MOST_ACCOUNTS = 50
/** A form leads to other pages first, and some are sent twice. */
const OFFER_AFTER_MS = 500
/** A press in the popup takes the keyboard from the site, and on a busy computer nobody has it for a while. */
const LEFT_AFTER_MS = 500

/** How the window shows a page. */
export interface BrowserPresentation {
  bounds: BrowserBounds | undefined
  visible: boolean
}

type Popup = { model: LoginPopupModel; box: BrowserBounds } & (
  | { kind: 'accounts'; origin: string }
  | { kind: 'save'; candidate: LoginInput }
)

type FocusMessage = Extract<LoginPageMessage, { kind: 'focus' }>

/**
 * Suggests saved logins to one browser page, and offers to save what is submitted there. The page learns of a login
 * only when its user has chosen it.
 */
export class PageLogins {
  #automated = false
  /** Whatever has waited for the vault is dropped when this has moved meanwhile. */
  #sequence = 0
  /** The document that has spoken last, and its last request. */
  #document = ''
  #token = ''
  /** The document for which the vault stayed shut. The user may have refused to unlock it, and is not asked again. */
  #refused: string | undefined
  /** Some sites ask for the username and the password on separate pages. */
  #username: { origin: string; value: string } | undefined
  #timer: NodeJS.Timeout | undefined
  #popup: Popup | undefined
  #hasEnded = false
  readonly #off: Off

  constructor(
    private readonly page: BrowserPage,
    private readonly presentation: () => BrowserPresentation,
    private readonly vault: BrowserCredentialStore,
    private readonly isMachinesOwn: (url: string) => boolean,
  ) {
    this.#off = asOne(
      page.events(event => this.#hear(event)),
      this.#watchWindow(),
    )
  }

  hide(): void {
    this.#sequence++
    if (this.#popup) this.#dismiss()
  }

  /** While an agent acts, nothing is suggested, filled in or offered. */
  automate(enabled: boolean): void {
    this.#automated = enabled
    if (enabled) this.hide()
    void this.page.tellTop(LOGIN_AUTOMATED, enabled)
  }

  end(): void {
    this.hide()
    this.#hasEnded = true
    clearTimeout(this.#timer)
    this.#off()
  }

  /** Whatever is shown goes when the user has turned to another program. */
  #watchWindow(): Off {
    const { window } = this.page
    let wasFocused = window.state.focused
    let timer: NodeJS.Timeout | undefined
    const stop = window.changed(() => {
      const { focused } = window.state
      if (focused === wasFocused) return
      wasFocused = focused
      clearTimeout(timer)
      if (!focused) timer = setTimeout(() => this.hide(), LEFT_AFTER_MS)
    })
    return () => {
      stop()
      clearTimeout(timer)
    }
  }

  #hear(event: PageEvent): void {
    switch (event.type) {
      case 'load':
        // The earlier document may be used until the new one is there.
        if (event.load.phase === 'begun' || event.load.phase === 'shown') this.#leaveDocument(event.load.url)
        break
      case 'script':
        // Without the vault there is nothing to suggest, and nobody has asked for it.
        if (event.name === LOGIN_PAGE && event.top) this.#hearPage(event.value).catch(() => {})
        break
      case 'login':
        void this.#choose(event.choice)
    }
  }

  /** A question stays, since forms lead to other pages. */
  #leaveDocument(url: string): void {
    this.#closeAccounts()
    this.#sequence++
    this.#document = ''
    if (this.#username?.origin !== secureOrigin(url)) this.#username = undefined
  }

  async #hearPage(value: unknown): Promise<void> {
    const message = readPageMessage(value)
    const origin = this.#origin()
    // A new document may speak before its address is known.
    if (!message || origin === undefined || message.origin !== origin || !this.#isServed()) return
    this.#document = message.document
    const isRefused = message.document === this.#refused
    switch (message.kind) {
      case 'focus':
        if (!isRefused) await this.#suggest(message, origin)
        break
      case 'key':
        return this.#pressKey(message.key)
      case 'username':
        this.#username = { origin, value: message.username }
        break
      case 'submit': {
        if (isRefused) return
        const { password } = message
        const candidate = { origin, username: message.username || this.#usernameAt(origin), password }
        clearTimeout(this.#timer)
        this.#timer = setTimeout(() => this.#offerSave(candidate).catch(() => {}), OFFER_AFTER_MS)
        break
      }
      case 'dismiss':
        this.#sequence++
        this.#closeAccounts()
    }
  }

  async #suggest(message: FocusMessage, origin: string): Promise<void> {
    const { document, token, passwordField, username, rect } = message
    const turn = ++this.#sequence
    const typed = username || (passwordField ? this.#usernameAt(origin) : '')
    const logins = await this.vault.list().catch(error => {
      this.#refused = document
      throw error
    })
    const accounts = matchingLogins(logins, origin, typed)
    if (turn !== this.#sequence || this.#origin() !== origin) return
    if (accounts.length === 0) return this.#closeAccounts()
    const isOpen = this.#popup?.kind === 'accounts' && this.#popup.origin === origin
    if (!isOpen) this.#dismiss()
    this.#token = token
    const model: LoginPopupModel = {
      kind: 'accounts',
      title: t('browser.logins.savedPasswords'),
      detail: hostOf(origin),
      accounts,
      selected: 0,
      labels: popupLabels(false),
    }
    const box = this.#boxFor(model, rect)
    if (!box) return
    const popup: Popup = { kind: 'accounts', origin, model, box }
    this.#popup = popup
    // No key may go past a list that the user sees, however busy the page is.
    await this.#tellAvailable(true)
    if (this.#popup === popup) this.#show(popup)
  }

  async #pressKey(key: string): Promise<void> {
    const popup = this.#popup
    if (popup?.kind !== 'accounts') return
    const { model } = popup
    const { accounts, selected } = model
    const select = (index: number) =>
      this.#show({ ...popup, model: { ...model, selected: index % accounts.length } })
    if (key === 'Escape') this.#dismiss()
    else if (key === 'ArrowDown') select(selected + 1)
    else if (key === 'ArrowUp') select(selected + accounts.length - 1)
    else if (key === 'Enter') await this.#fill(accounts[selected]!.id)
  }

  async #fill(id: string): Promise<void> {
    const popup = this.#popup
    if (popup?.kind !== 'accounts') return
    const { origin, model } = popup
    const isOffered = model.accounts.some(account => account.id === id)
    if (!isOffered || !this.#isServed() || this.#origin() !== origin) return this.#dismiss()
    const turn = this.#sequence
    const { username, password } = await this.vault.get(id, origin)
    if (turn !== this.#sequence || this.#origin() !== origin) return
    this.#username = { origin, value: username }
    const login: LoginFill = { document: this.#document, token: this.#token, origin, username, password }
    void this.page.tellTop(LOGIN_FILL, login)
    this.#dismiss()
  }

  async #offerSave(candidate: LoginInput): Promise<void> {
    const { origin, password } = candidate
    if (!this.#isServed() || (await this.vault.isBlocked(origin))) return
    const known = (await this.vault.list()).filter(login => login.origin === origin)
    // A form for a new password seldom names the account.
    const isTheOnlyOne = candidate.username === '' && known.length === 1
    const saved = isTheOnlyOne ? known[0] : known.find(login => login.username === candidate.username)
    const { username } = saved ?? candidate
    if (saved && (await this.vault.get(saved.id, origin)).password === password) return
    if (!this.#isServed()) return
    this.#dismiss()
    const model: LoginPopupModel = {
      kind: 'save',
      title: t(saved ? 'browser.logins.updatePassword' : 'browser.logins.savePassword'),
      detail: `${hostOf(origin)} · ${username || t('browser.logins.noUsername')}`,
      accounts: [],
      selected: 0,
      labels: popupLabels(saved !== undefined),
    }
    const box = this.#boxFor(model)
    if (box) this.#show({ kind: 'save', candidate: { origin, username, password }, model, box })
  }

  async #choose(choice: LoginPopupChoice): Promise<void> {
    const popup = this.#popup
    try {
      if (choice.action === 'dismiss') this.#dismiss()
      else if (choice.action === 'fill') await this.#fill(choice.id)
      else if (popup?.kind === 'save') {
        const { candidate } = popup
        if (choice.action === 'save') await this.vault.save([candidate])
        else await this.vault.block(candidate.origin)
        if (this.#popup === popup) this.#dismiss()
      }
    } catch {
      if (this.#popup === popup) this.page.showLoginError(t('browser.logins.accessFailed'))
    }
  }

  #isServed(): boolean {
    return !this.#hasEnded && !this.#automated && this.presentation().visible
  }

  /** The site that is shown, when it may have logins. The same address of another machine is another site. */
  #origin(): string | undefined {
    const origin = secureOrigin(this.page.state.url)
    return origin === undefined || this.isMachinesOwn(origin) ? undefined : origin
  }

  #usernameAt(origin: string): string {
    return this.#username?.origin === origin ? this.#username.value : ''
  }

  #boxFor(model: LoginPopupModel, field?: BrowserBounds): BrowserBounds | undefined {
    const { bounds, visible } = this.presentation()
    return bounds && visible ? popupBox(model, bounds, this.page.state.zoom, field) : undefined
  }

  #show(popup: Popup): void {
    this.#popup = popup
    this.page.showLogins(popup.model, popup.box)
  }

  #closeAccounts(): void {
    if (this.#popup?.kind === 'accounts') this.#dismiss()
  }

  #dismiss(): void {
    this.#sequence++
    this.#popup = undefined
    this.page.hideLogins()
    void this.#tellAvailable(false)
  }

  #tellAvailable(available: boolean): Promise<void> {
    const state: LoginAvailable = { document: this.#document, token: this.#token, available }
    return this.page.tellTop(LOGIN_AVAILABLE, state)
  }
}

function matchingLogins(logins: readonly ListedLogin[], origin: string, typed: string): ListedLogin[] {
  const prefix = typed.toLocaleLowerCase()
  return logins
    .filter(login => login.origin === origin && login.username.toLocaleLowerCase().startsWith(prefix))
    .slice(0, MOST_ACCOUNTS)
}

function popupLabels(update: boolean): LoginPopupModel['labels'] {
  return {
    noUsername: t('browser.logins.noUsername'),
    never: t('browser.logins.neverForSite'),
    notNow: t('common.actions.notNow'),
    save: t(update ? 'common.actions.update' : 'common.actions.save'),
  }
}

function hostOf(origin: string): string {
  return parseWebAddress(origin)!.host
}
