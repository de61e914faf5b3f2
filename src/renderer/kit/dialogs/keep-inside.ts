import type { KeyboardEvent } from 'react'

const CONTROLS = 'button, input, textarea, select, summary, a[href], [tabindex], [contenteditable="true"]'

function controlsIn(layer: HTMLElement): HTMLElement[] {
  return [...layer.querySelectorAll<HTMLElement>(CONTROLS)].filter(
    control =>
      control.tabIndex >= 0 &&
      // Tab stops at one of several choices.
      !control.matches(':disabled, [type="radio"]:not(:checked)') &&
      control.checkVisibility(),
  )
}

/** Chromium would begin with a text before them that is long enough to scroll, and there Enter presses nothing. */
export function beginWithControls(layer: HTMLElement): void {
  if (!document.activeElement?.matches(CONTROLS)) controlsIn(layer)[0]?.focus()
}

/** Chromium would lead out of the page after the last control. */
export function keepTabInside(press: KeyboardEvent<HTMLElement>): void {
  if (press.key !== 'Tab' || press.defaultPrevented) return
  const controls = controlsIn(press.currentTarget)
  const place = controls.indexOf(document.activeElement as HTMLElement)
  if (press.shiftKey ? place > 0 : place !== controls.length - 1) return
  press.preventDefault()
  controls.at(press.shiftKey ? -1 : 0)?.focus()
}

/** A control that vanishes or is disabled would leave the keyboard to nobody, and the layer deaf to its keys. */
export function keepKeyboardInside({ target, currentTarget, relatedTarget }: FocusEvent): void {
  if (relatedTarget || document.activeElement !== document.body) return
  const list = (target as Element).parentElement?.closest('[tabindex="-1"]')
  // Another control may take its place first.
  queueMicrotask(() => {
    for (const home of [list, currentTarget] as HTMLElement[])
      if (document.activeElement === document.body) home?.focus()
  })
}
