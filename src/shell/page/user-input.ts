/*
 * Turns the user's mouse presses, wheel turns, touches and keys in a document into small records
 * for a callback, after leaving out scripted events, agents' keys and key repeats, and thinning
 * out the wheel.
 */
import { isAgentsKey, isTextField } from './held-keys'
import { modifierBits } from './modifier-bits'
import type { UserInput } from './site-report'
import { wallTimeOf } from './wall-time'

const TYPES = {
  mousedown: 'mouseDown',
  wheel: 'mouseWheel',
  touchstart: 'touchStart',
  keydown: 'keyDown',
} as const

/** One turn of a wheel is many events. */
const WHEEL_PAUSE_MS = 100

/** Tells of each input before the document gets it. */
export function watchUserInput(tell: (input: UserInput) => void): void {
  let lastWheel = 0
  for (const [name, type] of Object.entries(TYPES)) {
    addEventListener(name, event => hear(type, event as MouseEvent | TouchEvent | KeyboardEvent), {
      capture: true,
      passive: true,
    })
  }

  function hear(type: UserInput['type'], event: MouseEvent | TouchEvent | KeyboardEvent): void {
    if (!event.isTrusted || isAgentsKey(event) || (event instanceof KeyboardEvent && event.repeat)) return
    if (type === 'mouseWheel') {
      if (event.timeStamp - lastWheel < WHEEL_PAUSE_MS) return
      // Only a reported event moves this on, so a long turn is reported again and again: of events
      // at 1000, 1040, 1080 and 1120 ms, the first and the last get through.
      lastWheel = event.timeStamp
    }
    tell({
      type,
      time: wallTimeOf(event),
      modifiers: modifierBits(event),
      key: event instanceof KeyboardEvent ? event.key : undefined,
      isInText: isInText(event),
      position:
        event instanceof MouseEvent && top === self ? { x: event.clientX, y: event.clientY } : undefined,
    })
  }
}

/** Letters may also be for a text that does not show as one. Other keys tell nothing there. */
function isInText(event: Event): boolean | undefined {
  // At the window, the event's own target would be the host of a shadow tree, not the field
  // within.
  const [target] = event.composedPath()
  const isInField = target instanceof HTMLElement && isTextField(target)
  if (!(event instanceof KeyboardEvent)) return isInField
  const { key, ctrlKey, metaKey } = event
  if (key === 'Escape' || (key === 'Enter' && target instanceof HTMLInputElement)) return false
  // Outside a field, "a" gives true, but Tab, a space or Ctrl+C gives undefined, which leaves it
  // open, unlike false.
  return isInField || (key.length === 1 && key !== ' ' && !ctrlKey && !metaKey) || undefined
}
