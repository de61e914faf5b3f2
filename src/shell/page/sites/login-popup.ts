/*
 * Draws a dialog in a shadow tree of its own and puts it among the children of a given page
 * element. Each update() redraws it from a model, either as a list of accounts to fill in or as
 * three buttons about saving. Buttons and Escape report through the one callback given at
 * construction; nothing here closes the dialog by itself, so its owner has to call close(). The
 * time of the last update is shared with the buttons, which ignore presses that come too soon
 * after it.
 */
import type { LoginPopupChoice, LoginPopupModel } from '../../../domain/passwords/login-messages'
import { UNSEEN_MS } from '../../../domain/unseen'
import type { Box } from '../../box'
import { keepToItself } from '../browser-action'
import { element } from '../front/element'
import { spoken } from '../front/spoken'
import css from './login-popup.css?inline'

/**
 * Shows saved accounts, or asks whether to save one. It stands above the site, which can neither read nor press it.
 * Whatever it shows is plain text.
 */
export class BrowserLoginPopup {
  readonly #host = element('div', {})
  readonly #title = element('strong', {})
  readonly #detail = element('small', {})
  readonly #accounts = element('div', { role: 'listbox' })
  readonly #error = element('p', { role: 'alert' })
  readonly #actions = element('footer', {})
  readonly #choose: (choice: LoginPopupChoice) => void
  readonly #giveBackKeyboard: () => void
  /**
   * On the clock of performance.now(), which event time stamps share, so that the two can be
   * subtracted.
   */
  #changedAt = 0

  constructor(page: HTMLElement, choose: (choice: LoginPopupChoice) => void, giveBackKeyboard: () => void) {
    this.#choose = choose
    this.#giveBackKeyboard = giveBackKeyboard
    // The ring of the window's page would be cut off at the edge of the site.
    this.#host.style.outlineOffset = '-2px'
    const front = this.#host.attachShadow({ mode: 'open' })
    const sheet = new CSSStyleSheet()
    sheet.replaceSync(css)
    front.adoptedStyleSheets = [sheet]
    front.append(element('header', {}, this.#title, this.#detail), this.#accounts, this.#error, this.#actions)
    this.#host.onkeydown = event => {
      keepToItself(event)
      // Unlike the buttons, this works at once after an update.
      if (event.key === 'Escape') choose({ action: 'dismiss' })
    }
    // The page needs at least one child by now, and its last one stays last.
    page.lastElementChild!.before(this.#host)
  }

  get hasKeyboard(): boolean {
    // Focus on a button inside the shadow tree shows up here as the host, so it counts too.
    return document.activeElement === this.#host
  }

  update(model: LoginPopupModel): void {
    const { kind, title, detail, labels } = model
    this.#changedAt = performance.now()
    this.#host.role = 'dialog'
    this.#host.ariaLabel = title
    this.#title.textContent = title
    this.#detail.textContent = detail
    // The user types on in the field, whose keys choose an account, and from which every press outside the site takes
    // the keyboard.
    this.#host.tabIndex = kind === 'accounts' ? -1 : 0
    // Without its default, a press moves no focus but still ends in a click. The null removes what
    // an earlier list of accounts has set.
    this.#host.onmousedown = kind === 'accounts' ? event => event.preventDefault() : null
    this.#host.onmouseup = kind === 'accounts' ? this.#giveBackKeyboard : null
    this.#accounts.replaceChildren(...this.#drawAccounts(model))
    const selected = this.#accounts.querySelector('[aria-selected="true"]')
    selected?.scrollIntoView({ block: 'nearest' })
    // With no account selected, the detail is spoken instead.
    spoken.textContent = `${title}, ${selected?.textContent ?? detail}`
    if (kind === 'accounts') this.#actions.replaceChildren()
    else {
      this.#actions.replaceChildren(
        this.#button('is-never', labels.never, { action: 'never' }),
        this.#button('', labels.notNow, { action: 'dismiss' }),
        this.#button('is-primary', labels.save, { action: 'save' }),
      )
    }
  }

  place({ x, y, width, height }: Box): void {
    Object.assign(this.#host.style, {
      left: `${x}px`,
      top: `${y}px`,
      width: `${width}px`,
      height: `${height}px`,
    })
  }

  error(text: string): void {
    this.#error.textContent = text
  }

  close(): void {
    spoken.textContent = ''
    this.#host.remove()
  }

  #drawAccounts({ accounts, selected, labels }: LoginPopupModel): HTMLElement[] {
    return accounts.map(({ id, username }, index) => {
      const option = this.#button('', username || labels.noUsername, { action: 'fill', id })
      option.role = 'option'
      // Has to be the text "true" for the selected one, since update() finds it by that attribute.
      option.ariaSelected = String(index === selected)
      return option
    })
  }

  #button(className: string, label: string, choice: LoginPopupChoice): HTMLElement {
    const onclick = ({ timeStamp }: Event) => {
      // The time stamp is that of the press, not of its handling, so a delayed event gains
      // nothing. After an update at 5000, a click at exactly 5000 + UNSEEN_MS is still ignored.
      if (timeStamp - this.#changedAt > UNSEEN_MS) this.#choose(choice)
    }
    return element('button', { type: 'button', className, onclick }, label)
  }
}
