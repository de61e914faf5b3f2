declare global {
  /** While on, the site does not hear that the keyboard leaves its document. */
  var concealFocusLoss: (on: boolean) => void
}

/**
 * An agent has the keyboard only while it acts. Suggestions and menus close when their field loses it, and would be gone
 * before the agent can choose from them. So the field seems to keep it until something else happens to it. Has to come
 * after the shell's own listeners, and before those of the site.
 */
export function concealFocusLosses(): void {
  let isConcealing = false
  /** What has lost the keyboard without the site's knowledge: the window, and the field in it. */
  const kept = new Set<EventTarget>()

  globalThis.concealFocusLoss = on => {
    isConcealing = on
  }
  for (const type of ['blur', 'focusout', 'focus', 'focusin']) {
    addEventListener(
      type,
      event => event.isTrusted && isUnheard(event) && event.stopImmediatePropagation(),
      true,
    )
  }

  function isUnheard(event: Event): boolean {
    const target = event.composedPath()[0] ?? window
    if (event.type === 'focus' || event.type === 'focusin') {
      // Another field has got the keyboard when it came back.
      if (!kept.has(target) && target !== window) kept.clear()
    } else if (isConcealing && !document.hasFocus()) kept.add(target)
    else kept.delete(target)
    return kept.has(target)
  }
}
