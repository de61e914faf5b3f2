import { pausePressedFocus } from './pressed-focus'

const RETURN_LIMIT_MS = 500

/** A site has the keyboard for an agent. */
interface Loan {
  readonly to: HTMLElement
  /** What the user's keys belong to meanwhile. */
  home: HTMLElement
  readonly hadFocus: boolean
  readonly resume: () => void
}

let loan: Loan | undefined
let areFocusEventsHeld = false

/** A name that is being edited, or a menu, would end when it loses the keyboard. */
export function watchFocusEvents(): void {
  for (const type of ['focus', 'blur', 'focusin', 'focusout']) {
    addEventListener(type, event => areFocusEventsHeld && event.stopImmediatePropagation(), true)
  }
}

/** Whether the user's own keyboard is in the element, wherever an agent's is. */
export function hasUsersKeyboard(element: HTMLElement): boolean {
  let focused: Node | null = loan?.home ?? focusedElement()
  while (focused && !element.contains(focused)) {
    const root = focused.getRootNode()
    focused = root instanceof ShadowRoot ? root.host : null
  }
  return focused !== null
}

/** Moves the user's own keyboard, and leaves an agent's where it is. */
export function giveUsersKeyboard(element: HTMLElement): void {
  if (loan) loan.home = element
  else element.focus({ preventScroll: true })
}

export function lendKeyboard(site: HTMLElement): void {
  const resume = pausePressedFocus()
  const home = focusedElement()
  if (home === site) {
    resume()
    return
  }
  loan = { to: site, home, hadFocus: document.hasFocus(), resume }
  areFocusEventsHeld = true
  site.focus({ preventScroll: true })
}

export async function returnKeyboard(site: HTMLElement): Promise<void> {
  if (loan?.to !== site) return
  const { home, hadFocus, resume } = loan
  loan = undefined
  const present = focusedElement()
  if (present === site) {
    if (home === document.body) site.blur()
    else home.focus({ preventScroll: true })
    // The events come only when the page has the keyboard again.
    for (const end = performance.now() + RETURN_LIMIT_MS; hadFocus && performance.now() < end; ) {
      if (document.hasFocus()) break
      await new Promise(resolve => setTimeout(resolve))
    }
  }
  areFocusEventsHeld = false
  resume()
  // The user has turned to something else meanwhile.
  if (present !== site) tellOfMove(home, present)
}

function focusedElement(): HTMLElement {
  let focused = document.activeElement
  while (focused?.shadowRoot?.activeElement) focused = focused.shadowRoot.activeElement
  return focused instanceof HTMLElement ? focused : document.body
}

function tellOfMove(from: HTMLElement, to: HTMLElement): void {
  for (const [element, type, relatedTarget] of [
    [from, 'blur', to],
    [from, 'focusout', to],
    [to, 'focus', from],
    [to, 'focusin', from],
  ] as const) {
    element.dispatchEvent(
      new FocusEvent(type, { relatedTarget, bubbles: type === 'focusin' || type === 'focusout' }),
    )
  }
}
