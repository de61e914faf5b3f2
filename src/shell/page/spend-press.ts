import { drop, hasAgentPressed, isForFiles } from './held-keys'
import { OPENED_EVENT } from './site-report'

/** What leads to a page by its name, or to the full screen. */
const LEADING = '[target]:not([target^="_"]), [formtarget]:not([formtarget^="_"]), video[controls]'

const SPENT = 'shell-press-spent'

let unheard = 0

/** What the site has opened, which may have closed since. */
let opened: (Window | null)[] = []

/**
 * When a press leads to another page that is open already, Chromium brings the window in front of all other programs. What
 * an agent presses must not do so, since its user may be typing there.
 */
export function keepAgentBehind(): void {
  const hear = (event: Event) => {
    if (!hasAgentPressed()) return
    // A form has its fields under their names, also for this script.
    const leads = (node: EventTarget) =>
      node instanceof Element && Element.prototype.matches.call(node, LEADING)
    if (hasOpenedOtherSite() || event.composedPath().some(leads)) spendAgentsPress()
  }
  addEventListener(
    OPENED_EVENT,
    event => {
      event.stopImmediatePropagation()
      opened = [...opened.filter(isInReach), (event as MessageEvent).source as Window | null]
    },
    true,
  )
  // No document hears of presses of a video's own buttons. But the pointer moves once before an agent lets go of one.
  for (const type of ['mousemove', 'click', 'submit']) addEventListener(type, hear, true)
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

/** The document can bring such a page in front at any press, and only Chromium hears of it. */
function hasOpenedOtherSite(): boolean {
  return opened.some(page => isInReach(page) && isOtherSite(page))
}

function isInReach(page: Window | null): page is Window {
  return page?.opener === window
}

function isOtherSite(page: Window): boolean {
  try {
    return !page.document
  } catch {
    return true
  }
}

export function spendAgentsPress(): void {
  if (hasAgentPressed() && !isForFiles()) spendPress()
}

/** To Chromium, a press is spent when it has been handed on with a message, and be it to the same page. */
export function spendPress(): void {
  if (!navigator.userActivation.isActive) return
  unheard += 1
  const handedOn = { targetOrigin: '/', delegate: 'payment' }
  postMessage(SPENT, handedOn)
}
