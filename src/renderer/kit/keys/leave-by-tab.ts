const CONTROLS = ':is(button, input, select, textarea):enabled, a[href], [tabindex="0"]'

/**
 * Terminals and editors have their own use for Tab. With Control it leads out of them, to the next control of the
 * window or dialog, and with Shift as well to the one before.
 */
export function leaveByTab(press: KeyboardEvent): boolean {
  if (press.key !== 'Tab' || !press.ctrlKey || press.altKey || press.metaKey) return false
  press.preventDefault()
  goOnFrom(press.currentTarget as HTMLElement, press.shiftKey ? -1 : 1)
  return true
}

/** Tab has left a site, which stands beside the body. It goes on from where the site is shown. */
export function leaveSite(edge: Element): void {
  const { style, firstElementChild } = edge.parentElement!
  const places = document.body.querySelectorAll<HTMLElement>('[data-takes-keyboard]')
  const place = [...places].find(place => place.style.anchorName === style.positionAnchor)
  if (place) goOnFrom(place, edge === firstElementChild ? -1 : 1)
}

function goOnFrom(place: HTMLElement, step: 1 | -1): void {
  const pane = place.closest('.terminal-pane')
  const page = place.closest('dialog:modal') ?? document.body
  const controls = [...page.querySelectorAll<HTMLElement>(CONTROLS)]
  // The buttons of another pane show only when it is in use.
  const isPassedOver = (control: HTMLElement) =>
    control.matches('.pane-actions *') && !pane?.contains(control)
  const reachable = inReadingOrder(
    controls.filter(control => control.tabIndex === 0 && control.checkVisibility() && !isPassedOver(control)),
  )
  reachable.at((reachable.indexOf(place) + step) % reachable.length)?.focus()
}

/** The views follow each other in the document, but not as they stand on the screen. */
function inReadingOrder(controls: readonly HTMLElement[]): HTMLElement[] {
  const viewOf = (control: HTMLElement) => control.closest<HTMLElement>('[data-workbench-leaf-id]')
  const position = (control: HTMLElement) => Number(viewOf(control)?.style.getPropertyValue('reading-order'))
  const inViews = controls.filter(viewOf)
  const ordered = inViews.toSorted((one, other) => position(one) - position(other))
  return controls.toSpliced(controls.findIndex(viewOf), inViews.length, ...ordered)
}
