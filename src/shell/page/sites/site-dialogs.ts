import { TYPING_PAUSE_MS } from '../../../domain/typing-pause'
import { UNSEEN_MS } from '../../../domain/unseen'
import { keepToItself } from '../browser-action'
import type { PageUser } from '../frame-report'
import { element } from '../front/element'
import { setup } from '../setup'
import { passageOf } from '../site-gate'
import type { SiteLogin, SitePlace } from '../site-messages'
import type { SiteDialogEvent } from './controlled-frame'
import css from './site-dialogs.css?inline'
import { giveUsersKeyboard, usersKeyboardFrom } from './users-keyboard'

/** Chromium shortens what a site asks, but not this, and would lay out a text of millions of letters for minutes. */
const LONGEST_DEFAULT = 10_000

/**
 * What has not been answered. When a site's element has gone, Chromium would end this whole document over an answer, and
 * also as soon as it cleared the question from its memory.
 */
const unanswered = new Set<SiteDialogEvent['dialog']>()

/** What a site asks stands over its own page, so that no site can hold up the window. */
export class SiteDialogs {
  readonly #front: ShadowRoot
  readonly #standing: () => SitePlace
  readonly #giveBackKeyboard: () => void
  readonly #endings = new Set<() => void>()
  /** Since when the question on top is there. */
  #shownAt = 0
  /** Whether the last one was there for long enough. */
  #wasSeen = false

  constructor(page: HTMLElement, standing: () => SitePlace, giveBackKeyboard: () => void) {
    this.#standing = standing
    this.#giveBackKeyboard = giveBackKeyboard
    // Wherever a question is pressed, it gets the keyboard, and keeps it.
    const host = element('div', { tabIndex: -1 })
    this.#front = host.attachShadow({ mode: 'open', delegatesFocus: true })
    const sheet = new CSSStyleSheet()
    sheet.replaceSync(css)
    this.#front.adoptedStyleSheets = [sheet]
    // Tab goes on from it as from the site.
    page.lastElementChild!.before(host)
  }

  /** Whoever comes to what an agent has caused answers it neither by a key to read on nor by a press where it comes up. */
  async show(
    name: Promise<string>,
    lastUser: Promise<PageUser | undefined>,
    { messageType, messageText, defaultPromptText, dialog }: SiteDialogEvent,
    mayAnswer: Promise<boolean>,
  ): Promise<void> {
    unanswered.add(dialog)
    const [host, user] = (await this.#unlessGone(Promise.all([name, lastUser]))) ?? []
    const field =
      messageType === 'prompt' &&
      element('input', {
        value: defaultPromptText.slice(0, LONGEST_DEFAULT),
        ariaLabel: messageText || host,
      })
    const ask = async () =>
      host !== undefined &&
      (await this.#ask(host, messageText, field ? [field] : [], messageType !== 'alert', user))
    const isAgreed = await (user === 'agent' ? this.#untilSeen(ask) : ask())
    if (!(await mayAnswer) || !this.#take(dialog)) return
    if (isAgreed) dialog.ok(field ? field.value : undefined)
    else dialog.cancel()
  }

  /** Whether the question can be answered now. */
  #take(dialog: SiteDialogEvent['dialog']): boolean {
    return this.#front.isConnected && unanswered.delete(dialog)
  }

  askForDownloads(name: Promise<string>): Promise<boolean | undefined> {
    return this.#askUntilSeen(name, setup.words.moreDownloads)
  }

  askForPrograms(name: Promise<string>): Promise<boolean | undefined> {
    return this.#askUntilSeen(name, setup.words.programs)
  }

  /** A site can have its user press Enter, or hold it, just when it asks. */
  async #askUntilSeen(name: Promise<string>, message: string): Promise<boolean | undefined> {
    const host = await this.#unlessGone(name)
    if (host === undefined) return undefined
    return this.#untilSeen(() => this.#ask(host, message, [], true))
  }

  async #untilSeen(ask: () => Promise<boolean | undefined>): Promise<boolean | undefined> {
    const isAgreed = await ask()
    return isAgreed && !this.#wasSeen ? this.#untilSeen(ask) : isAgreed
  }

  askToSendAgain(name: Promise<string>): Promise<boolean | undefined> {
    return this.#askUntilSeen(name, setup.words.sendAgain)
  }

  /** For a question that is not the user's to answer. */
  async answer(
    { messageText, dialog }: SiteDialogEvent,
    mayAnswer: Promise<boolean>,
    answered: Promise<boolean>,
  ): Promise<void> {
    unanswered.add(dialog)
    const isAgreed = await this.#unlessGone(answered)
    if ((await mayAnswer) && this.#take(dialog)) dialog.ok(isAgreed ? messageText : '')
  }

  /** What the core answers, or nothing when the site goes before that. */
  #unlessGone<Value>(answered: Promise<Value>): Promise<Value | undefined> {
    return new Promise(resolve => {
      const end = () => resolve(undefined)
      this.#endings.add(end)
      answered.then(resolve, end).finally(() => this.#endings.delete(end))
    })
  }

  /** Until what asks has gone. */
  async askForLogin(host: string, gone: AbortSignal): Promise<SiteLogin | undefined> {
    const { username, password } = setup.words
    const name = element('input', { placeholder: username, ariaLabel: username, autocomplete: 'off' })
    const secret = element('input', { type: 'password', placeholder: password, ariaLabel: password })
    const isAgreed = await this.#ask(host, '', [name, secret], true, 'user', gone)
    return isAgreed ? { username: name.value, password: secret.value } : undefined
  }

  /** Gives the keyboard to the question on top. Settles when it is there; nothing when there is no question. */
  focus(): Promise<void> | undefined {
    const question = this.#front.lastElementChild as HTMLElement | null
    if (!question) return undefined
    // A site may have asked long before its user turns to it.
    this.#shownAt = performance.now()
    return giveUsersKeyboard(question.querySelector<HTMLElement>('input, .is-primary') ?? question)
  }

  /** The site that has asked is gone. */
  endAll(): void {
    for (const end of this.#endings) end()
  }

  /**
   * Answers nothing when what asks has gone. It still stays until its user rests: the end of a password is meant neither
   * for the page that comes nor for what that asks.
   */
  #ask(
    host: string,
    message: string,
    fields: HTMLInputElement[],
    canRefuse: boolean,
    causedBy: PageUser = 'user',
    gone?: AbortSignal,
  ): Promise<boolean | undefined> {
    return new Promise(resolve => {
      const finish = (isAgreed?: boolean) => {
        if (!this.#endings.delete(end)) return
        this.#wasSeen = performance.now() - this.#shownAt > UNSEEN_MS
        this.#shownAt = performance.now()
        const hadKeyboard = usersKeyboardFrom(backdrop) === 'here'
        backdrop.remove()
        if (hadKeyboard) this.#giveBackKeyboard()
        resolve(isAgreed)
      }
      let typedAt = Number.NEGATIVE_INFINITY
      const end = () => {
        resolve(undefined)
        const restMs = typedAt + TYPING_PAUSE_MS - performance.now()
        if (restMs > 0) setTimeout(end, restMs)
        else finish()
      }
      this.#endings.add(end)
      gone?.addEventListener('abort', end)
      const form = element(
        'form',
        { onsubmit: () => finish(true) },
        element('h2', {}, host),
        message !== '' && element('p', {}, message),
        ...fields,
        element(
          'footer',
          {},
          // Tab leads from here to the other answer, and then on from the site. What an agent has caused has the keyboard
          // itself until Tab leads here.
          element('button', { className: causedBy === 'user' ? 'is-primary' : '' }, setup.words.ok),
          canRefuse &&
            element('button', { type: 'button', onclick: () => finish(false) }, setup.words.cancel),
        ),
      )
      form.addEventListener('submit', event => event.preventDefault())
      const backdrop = element(
        'div',
        { className: 'backdrop', role: 'dialog', ariaLabel: host, tabIndex: -1 },
        form,
      )
      backdrop.ariaDescribedByElements = [...form.querySelectorAll('p')]
      backdrop.onkeydown = event => {
        keepToItself(event)
        if (fields.length > 0) typedAt = performance.now()
        // Whoever types letters here has not seen it. The space bar presses a button.
        else if (event.key.length === 1 && event.key !== ' ') this.#shownAt = performance.now()
        if (event.key === 'Escape') finish(!canRefuse)
      }
      // Beside its controls, it is the button that stands out which Enter is to press.
      backdrop.onclick = ({ target }) => (target as Element).matches('button, input') || this.focus()
      const standing = this.#standing()
      // It waits below what is being answered.
      const isOnTop = this.#front.childElementCount === 0
      if (isOnTop) this.#shownAt = performance.now()
      this.#front.prepend(backdrop)
      // To select all would take the keyboard as well.
      fields[0]?.setSelectionRange(0, fields[0].value.length)
      if (isOnTop && passageOf('question', { ...standing, press: 'none' }) === 'front') this.focus()
    })
  }
}
