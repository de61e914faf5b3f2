import {
  LIST_KEYS,
  LOGIN_AUTOMATED,
  LOGIN_AVAILABLE,
  LOGIN_FILL,
  LOGIN_PAGE,
  type LoginAvailable,
  type LoginFill,
  type LoginPageMessage,
} from '../../domain/passwords/login-messages'
import { UNSEEN_MS } from '../../domain/unseen'
import type { SiteShell } from '../../shell/page/site-script'
import { isSentToSite } from '../../shell/page/wall-time'
import { announceChange } from '../announce-change'
import { focusedElement } from '../page-command/element-tests'
import { isLoginField, loginAccount, passwordInputs, submittedPassword } from './login-fields'

const REFINE_AFTER_MS = 120
const SIGN_IN_TEXT = /sign.?in|log.?in|continue|로그인|계속/i

type Without<Message, Key extends PropertyKey> = Message extends unknown ? Omit<Message, Key> : never

/**
 * Tells the core when the user is at a login field and what is submitted, and fills in the login that the user has
 * chosen. Which accounts there are is never known here.
 */
export function reportLogins(shell: SiteShell): void {
  const loginDocument = crypto.randomUUID()
  let loginAutomated = false
  let loginTarget: HTMLInputElement | undefined
  let loginToken = ''
  /** Since the last dismissal. Pages scroll all the time, and the core need not hear of it. */
  let hasAsked = false
  /** Whether a list is open for the target. */
  let loginAvailable = false
  /** From when on the user knows of the open list. */
  let seenFrom: number | undefined
  let loginUsername = ''
  let loginDebounce: ReturnType<typeof setTimeout> | undefined
  /** Escape keeps the list closed while the user types on. */
  let loginSuppressed = false
  /** What the user has typed in or had filled. All else is the site's own doing. */
  const loginFields = new WeakSet<HTMLInputElement>()

  // The address alone would give a site's logins to what it shows of others in a sandbox.
  const tell = (message: Without<LoginPageMessage, 'document' | 'origin'>) =>
    shell.tell(LOGIN_PAGE, { ...message, document: loginDocument, origin: self.origin })

  const dismissLoginChoices = () => {
    clearTimeout(loginDebounce)
    loginAvailable = false
    if (hasAsked) tell({ kind: 'dismiss' })
    hasAsked = false
  }
  const showLoginChoices = (field: Element | undefined) => {
    if (loginAutomated || !isLoginField(field)) return
    loginTarget = field
    loginToken = crypto.randomUUID()
    loginAvailable = false
    hasAsked = true
    const passwordField = field.type === 'password'
    const username = passwordField ? accountName(field.form ?? document) : field.value
    tell({ kind: 'focus', token: loginToken, passwordField, username, rect: boxOnScreen(field) })
  }
  const accountName = (root: ParentNode) => loginAccount(root)?.value || loginUsername
  const captureLoginSubmission = (root: ParentNode) => {
    const field = submittedPassword(root)
    if (loginAutomated || !field || !loginFields.has(field)) return
    tell({ kind: 'submit', username: accountName(root), password: field.value })
  }

  const onPress = (event: Event) => {
    loginSuppressed = false
    const field = innermost(event)
    if (isLoginField(field)) showLoginChoices(field)
    else dismissLoginChoices()
  }
  const onKeyUp = ({ key }: KeyboardEvent) => {
    const field = focusedElement(false)
    if (key !== 'Tab' || !isLoginField(field)) return
    loginSuppressed = false
    showLoginChoices(field)
  }
  const onInput = (event: Event) => {
    const field = innermost(event)
    if (loginAutomated || !(field instanceof HTMLInputElement)) return
    loginFields.add(field)
    if (isLoginField(field)) onLoginFieldInput(field)
  }
  const onLoginFieldInput = (field: HTMLInputElement) => {
    clearTimeout(loginDebounce)
    if (field.type === 'password') return dismissLoginChoices()
    loginUsername = field.value
    tell({ kind: 'username', username: loginUsername })
    if (loginSuppressed) return
    loginDebounce = setTimeout(() => {
      if (focusedElement(false) === field) showLoginChoices(field)
    }, REFINE_AFTER_MS)
  }
  const onKeyDown = (event: KeyboardEvent) => {
    const { key, isComposing } = event
    if (!loginAvailable || isComposing || !LIST_KEYS.includes(key)) return
    if (focusedElement(false) !== loginTarget) return
    const typedAt = isSentToSite(event) ? 0 : event.timeStamp
    if (key === 'Enter' && seenFrom !== undefined && typedAt < seenFrom) return
    seenFrom = typedAt
    event.preventDefault()
    event.stopImmediatePropagation()
    if (key === 'Escape') loginSuppressed = true
    tell({ kind: 'key', key })
  }
  /** Many sites sign in by a script. Buttons that submit a form are left to the form. */
  const onClick = (event: Event) => {
    const button = innermost(event)?.closest<HTMLButtonElement>(
      'button, input[type="submit" i], [role="button"]',
    )
    if (!button || (button.form && button.type !== 'button')) return
    if (SIGN_IN_TEXT.test(button.textContent || button.value)) captureLoginSubmission(button.form ?? document)
  }
  const onLoginFill = ({ document: recipient, token, origin, username, password }: LoginFill) => {
    if (recipient !== loginDocument || token !== loginToken || origin !== self.origin) return
    if (!loginTarget?.isConnected || !isLoginField(loginTarget)) return
    const root = loginTarget.form ?? document
    const passwordFields = passwordInputs(root).filter(isLoginField)
    // Such a form changes a password.
    if (passwordFields.length > 1) return
    const [passwordField] = passwordFields
    const usernameField = loginTarget.type === 'password' ? loginAccount(root) : loginTarget
    for (const [field, value] of [
      [usernameField, username],
      [passwordField, password],
    ] as const) {
      if (!field) continue
      loginFields.add(field)
      field.value = value
      announceChange(field)
    }
    loginUsername = username
    loginAvailable = false
    ;(passwordField ?? usernameField)?.focus()
  }

  const onTrusted = <Type extends keyof WindowEventMap>(
    type: Type,
    listener: (event: WindowEventMap[Type]) => void,
  ) => addEventListener(type, event => event.isTrusted && listener(event), true)

  onTrusted('pointerdown', onPress)
  onTrusted('keyup', onKeyUp)
  onTrusted('keydown', onKeyDown)
  onTrusted('input', onInput)
  onTrusted('click', onClick)
  addEventListener(
    'submit',
    ({ target }) => target instanceof HTMLFormElement && captureLoginSubmission(target),
    true,
  )
  // The list would be left behind.
  for (const type of ['scroll', 'resize']) addEventListener(type, dismissLoginChoices, true)

  shell.on(LOGIN_AUTOMATED, enabled => {
    loginAutomated = enabled === true
    if (loginAutomated) dismissLoginChoices()
  })
  shell.on(LOGIN_AVAILABLE, value => {
    const { document: recipient, token, available } = value as LoginAvailable
    if (recipient !== loginDocument) return
    seenFrom = available ? (seenFrom ?? performance.now() + UNSEEN_MS) : undefined
    if (token === loginToken) loginAvailable = available
  })
  shell.on(LOGIN_FILL, value => onLoginFill(value as LoginFill))
}

/** Also inside open shadow roots. */
function innermost(event: Event): Element | undefined {
  const [target] = event.composedPath()
  return target instanceof Element ? target : undefined
}

/** In pixels of the visible part of the page, which may be magnified. */
function boxOnScreen(field: HTMLInputElement) {
  const { left, top, width, height } = field.getBoundingClientRect()
  const { offsetLeft = 0, offsetTop = 0, scale = 1 } = visualViewport ?? {}
  return {
    x: (left - offsetLeft) * scale,
    y: (top - offsetTop) * scale,
    width: width * scale,
    height: height * scale,
  }
}
