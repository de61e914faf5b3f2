/**
 * A terminal has its own use for Tab. With Control it leads out of it, to the next control of the window, and with
 * Shift as well to the one before.
 */
export function leaveByTab(press: KeyboardEvent): boolean {
  if (press.key !== 'Tab' || !press.ctrlKey || press.altKey || press.metaKey) return false
  press.preventDefault()
  const controls = [
    ...document.querySelectorAll<HTMLElement>('button:enabled, input:enabled, [tabindex="0"]'),
  ]
  const reachable = controls.filter(control => control.tabIndex === 0 && control.checkVisibility())
  const index = reachable.indexOf(press.currentTarget as HTMLElement)
  reachable.at((index + (press.shiftKey ? -1 : 1)) % reachable.length)?.focus()
  return true
}
