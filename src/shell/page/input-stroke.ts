import { eventStroke, eventStrokes } from '../../domain/shortcuts/command-stroke'

export const IS_MAC = navigator.platform.startsWith('Mac')

/** The strokes that a key, a wheel step or a side button counts as, in lower case. Other events have none. */
export function inputStrokes(event: Event): string[] {
  const strokes = event instanceof KeyboardEvent ? keyStrokes(event) : mouseStrokes(event)
  return strokes.map(stroke => stroke.toLowerCase())
}

/** Menus answer to plain Control for Command, too, except in text, where hands that know a shell use it to edit. */
export function menuStrokes(event: Event): string[] {
  const isLetter = event instanceof KeyboardEvent && LETTER.test(event.key)
  const standsForCommand = isLetter && !IS_MAC && !event.shiftKey && !isInTextField(event)
  return [...inputStrokes(event), ...(standsForCommand ? [typedStroke(event).replace('ctrl', 'meta')] : [])]
}

/** A sign also counts by itself, wherever the layout has it and whether or not it needs Shift there. */
function keyStrokes(press: KeyboardEvent): string[] {
  if (press.isComposing) return []
  const strokes = eventStrokes(press, { isMac: IS_MAC, isTextField: isInTextField(press) })
  const isSign = press.key.length === 1 && !LETTER.test(press.key)
  return isSign ? [...strokes, typedStroke(press)] : strokes
}

const LETTER = /^[a-z]$/i

function typedStroke({ key, metaKey, ctrlKey, altKey }: KeyboardEvent): string {
  return eventStroke({ key, code: '', metaKey, ctrlKey, altKey, shiftKey: false }).toLowerCase()
}

function isInTextField({ target }: Event): boolean {
  // A form has its fields under their names, and a site may call one "matches".
  return target instanceof Element && Element.prototype.matches.call(target, ':read-write, [readonly]')
}

function mouseStrokes(event: Event): string[] {
  if (!(event instanceof MouseEvent)) return []
  const key = event instanceof WheelEvent ? wheelStep(event) : SIDE_BUTTONS[event.button]
  if (!key) return []
  const { metaKey, ctrlKey, altKey, shiftKey } = event
  return [eventStroke({ metaKey, ctrlKey, altKey, shiftKey, key, code: '' })]
}

const SIDE_BUTTONS: Record<number, string> = { 3: 'MouseBack', 4: 'MouseForward' }

function wheelStep({ deltaY }: WheelEvent): string | undefined {
  if (deltaY === 0) return undefined
  return deltaY < 0 ? 'WheelUp' : 'WheelDown'
}
