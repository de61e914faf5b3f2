/**
 * Many pages turn a password into plain text on request, and then it is a secret still. One script sees this from the
 * document's beginning, another asks it much later from a world of its own. All they share is the document, so they
 * talk in events whose name no site can guess.
 */

/** Notes every input that is a password field at some time. */
export function rememberPasswords(eventName: string): void {
  const remembered = new Set<WeakRef<Element>>()
  const known = new WeakSet<Element>()
  const remember = (element: Node) => {
    if (!(element instanceof HTMLInputElement) || known.has(element)) return
    known.add(element)
    remembered.add(new WeakRef(element))
  }

  new MutationObserver(records => {
    for (const { target, oldValue } of records) if (oldValue?.toLowerCase() === 'password') remember(target)
  }).observe(document, { subtree: true, attributeFilter: ['type'], attributeOldValue: true })
  // Changes inside shadow roots come to no observer of the document, but what the user does there does.
  for (const type of ['pointerdown', 'focusin', 'input']) {
    addEventListener(type, searchShadows, { capture: true, passive: true })
  }
  addEventListener(eventName, () => {
    for (const reference of remembered) {
      const element = reference.deref()
      if (element) element.dispatchEvent(new Event(answerTo(eventName), { composed: true }))
      else remembered.delete(reference)
    }
  })

  function searchShadows(event: Event): void {
    for (const part of event.composedPath()) {
      if (part instanceof ShadowRoot) part.querySelectorAll('[type=password i]').forEach(remember)
    }
  }
}

/** Names each input of the document that has been a password field. */
export function recallPasswords(eventName: string, found: (input: HTMLInputElement) => void): void {
  const hear = (event: Event) => {
    const [target] = event.composedPath()
    if (target instanceof HTMLInputElement) found(target)
  }
  addEventListener(answerTo(eventName), hear, true)
  dispatchEvent(new Event(eventName))
  removeEventListener(answerTo(eventName), hear, true)
}

function answerTo(eventName: string): string {
  return `${eventName}-answer`
}
