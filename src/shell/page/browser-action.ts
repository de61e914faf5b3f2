import { eventStroke } from '../../domain/shortcuts/command-stroke'
import { focusedElement } from './focused-frame'
import { IS_MAC } from './input-stroke'

/**
 * Whether Chromium would answer an event with an action of its own: close the window, open another one, go
 * back, zoom the window, show its tools or its menu.
 */
export function isBrowserAction(event: Event): boolean {
  if (event instanceof KeyboardEvent) return isBrowserStroke(event)
  if (event instanceof WheelEvent) return event.ctrlKey
  return event.type === 'contextmenu' || (event instanceof MouseEvent && event.button > 2)
}

/** For what stands above the page: neither the application nor Chromium acts on its keys. */
export function keepToItself(event: Event): void {
  event.stopPropagation()
  if (isBrowserAction(event)) event.preventDefault()
}

/** Strokes that no site gets in any browser: they concern tabs and windows, and reload the page. */
export function isReservedStroke(event: Event): boolean {
  if (!(event instanceof KeyboardEvent) || event.altKey) return false
  if (event.key === 'F5') return true
  if (IS_MAC && isMacText(event)) return false
  return (event.ctrlKey || event.metaKey) && /^([wtnr]|tab|f4)$/i.test(event.key)
}

/** In an editor these make letters bold, italic or underlined. Elsewhere one shows the page's source. */
export function formatsText(event: Event): boolean {
  if (!(event instanceof KeyboardEvent) || event.altKey || event.shiftKey) return false
  const isHeld = IS_MAC ? event.metaKey && !event.ctrlKey : event.ctrlKey && !event.metaKey
  return isHeld && /^[biu]$/i.test(event.key) && focusedElement().isContentEditable
}

function isBrowserStroke(press: KeyboardEvent): boolean {
  // Asks for the page's own menu, as the key ContextMenu does.
  if (press.shiftKey && press.key === 'F10') return false
  if (/^(F\d+|Browser\w+|Launch\w+)$/.test(press.key)) return true
  if (IS_MAC && isMacText(press)) return false
  if (press.altKey || (press.shiftKey && press.key === 'Escape')) return true
  // With Super held, Chromium would type the letter.
  if (press.metaKey && !IS_MAC) return true
  if (!press.ctrlKey && !press.metaKey) return false
  const { key, code, shiftKey } = press
  return !EDITING_STROKES.has(
    eventStroke({ key, code, shiftKey, ctrlKey: false, metaKey: false, altKey: false }),
  )
}

/** Without Command, Option types the signs of a layout, and Control with a letter edits as it does in a shell. */
function isMacText({ key, metaKey, altKey, ctrlKey }: KeyboardEvent): boolean {
  return !metaKey && (altKey || (ctrlKey && /^[a-z]$/i.test(key)))
}

/** What edits text or moves in it with Control held. */
const EDITING_STROKES = new Set([
  // On a Mac, Chromium lists its history for Command and Y, and the system its emoji for Control, Command and Space.
  IS_MAC ? 'Space' : 'Y',
  ...['A', 'C', 'V', 'X', 'Z', 'Shift+V', 'Shift+Z', 'Backspace', 'Delete', 'Insert'],
  ...['ArrowLeft', 'ArrowRight', 'ArrowUp', 'ArrowDown', 'Home', 'End'].flatMap(key => [key, `Shift+${key}`]),
])
