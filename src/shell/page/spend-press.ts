import { drop, hasAgentPressed } from './held-keys'

/** What leads to a page by its name. */
const LEADING = '[target]:not([target^="_"]), [formtarget]:not([formtarget^="_"])'

const SPENT = 'shell-press-spent'

let unheard = 0

/**
 * When a press leads to another page that is open already, Chromium brings the window in front of all other programs. What
 * an agent presses must not do so, since its user may be typing there.
 */
export function keepAgentBehind(): void {
  const hear = (event: Event) => {
    // A form has its fields under their names, also for this script.
    const leads = (node: EventTarget) =>
      node instanceof Element && Element.prototype.matches.call(node, LEADING)
    if (event.composedPath().some(leads)) spendAgentsPress()
  }
  for (const type of ['click', 'submit']) addEventListener(type, hear, true)
  addEventListener(
    'message',
    event => {
      // To read what a site sends itself can take long.
      if (unheard === 0 || event.data !== SPENT) return
      unheard -= 1
      drop(event)
    },
    true,
  )
}

export function spendAgentsPress(): void {
  if (hasAgentPressed()) spendPress()
}

/** To Chromium, a press is spent when it has been handed on with a message, and be it to the same page. */
export function spendPress(): void {
  if (!navigator.userActivation.isActive) return
  unheard += 1
  const handedOn = { targetOrigin: '/', delegate: 'payment' }
  postMessage(SPENT, handedOn)
}
