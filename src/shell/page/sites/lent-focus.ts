import { askCore } from '../core-connection'
import { focusedElement, focusedFrame } from '../focused-frame'
import type { KeyboardPlace } from '../site-gate'
import { leaveFocusToSite, pausePressedFocus, pressedElement } from './pressed-focus'

/** How long Chromium may take to move the keyboard between the window's page and a site. */
const MOVE_LIMIT_MS = 2000

/** A site has the keyboard for an agent. */
interface Loan {
  readonly to: HTMLElement
  /** What the user's keys belong to meanwhile. */
  home: HTMLElement
  /** What the page around the site takes for focused. */
  known: HTMLElement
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

/** Where the user's own keyboard is as the element sees it, wherever an agent's is. */
export function usersKeyboardFrom(element: HTMLElement): KeyboardPlace {
  let focused: Node | null = loan?.home ?? pressedElement() ?? focusedElement()
  if (focused === document.body) return 'nowhere'
  while (focused && !element.contains(focused)) {
    const root = focused.getRootNode()
    focused = root instanceof ShadowRoot ? root.host : null
  }
  return focused ? 'here' : 'elsewhere'
}

/** Moves the user's own keyboard, and leaves an agent's where it is. */
export function giveUsersKeyboard(element: HTMLElement): void {
  if (loan) loan.home = loan.known = element
  else element.focus({ preventScroll: true })
}

/** True when the site has the keyboard already. The user may take it away by a press, and gets it back there. */
export function lendKeyboard(site: HTMLElement): boolean {
  const resume = loan?.resume ?? pausePressedFocus()
  const home = focusedElement()
  if (home === site) {
    if (!loan) resume()
    return true
  }
  loan = { known: home, hadFocus: document.hasFocus(), ...loan, to: site, home, resume }
  areFocusEventsHeld = true
  site.focus({ preventScroll: true })
  return false
}

export async function returnKeyboard(site: HTMLElement): Promise<void> {
  if (loan?.to !== site) return
  const { home, known, hadFocus, resume } = loan
  loan = undefined
  const present = focusedElement()
  // Tab may have led from the site to its edge.
  const isLent = present.parentElement === site.parentElement
  if (isLent) {
    if (home === document.body) present.blur()
    else home.focus({ preventScroll: true })
    // The events come only when the page has the keyboard again.
    if (hadFocus) await untilPageHasFocus(true)
  }
  areFocusEventsHeld = false
  resume()
  // The user has turned to something else meanwhile.
  const chosen = isLent ? home : present
  if (chosen !== known) tellOfMove(known, chosen)
}

/**
 * Takes the keyboard from a site for something that stands above it for a while, such as a menu. The press that opens it
 * does so too, but Chromium may then give it back at any moment. The answer returns it, and settles when keys reach the
 * site again.
 */
export function takeFromSite(element: HTMLElement): () => Promise<void> {
  const site = focusedFrame()
  if (!site?.matches('controlledframe')) return async () => {}
  const taken = untilPageHasFocus(true)
  element.focus({ preventScroll: true })
  return async () => {
    await taken
    if (leaveFocusToSite()) await focusSite(site)
  }
}

/** Settles when the site has the keyboard where its user has left it, which may be in one of its frames. */
export async function focusSite(site: HTMLElement): Promise<void> {
  const hasBeenAway = focusedFrame() !== site
  site.focus({ preventScroll: true })
  if (!hasBeenAway) return
  await untilPageHasFocus(false)
  await askCore('shell:return-to-frame', site.id)
}

async function untilPageHasFocus(on: boolean): Promise<void> {
  for (const end = performance.now() + MOVE_LIMIT_MS; performance.now() < end; ) {
    if (document.hasFocus() === on) return
    await new Promise(resolve => setTimeout(resolve))
  }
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
