import { eventStroke, eventStrokes } from '../../domain/shortcuts/command-stroke'

export const IS_MAC = navigator.platform.startsWith('Mac')

/** The strokes that a key, a wheel step or a side button counts as, in lower case. Other events have none. */
export function inputStrokes(event: Event): string[] {
  const strokes = event instanceof KeyboardEvent ? keyStrokes(event) : mouseStrokes(event)
  return strokes.map(stroke => stroke.toLowerCase())
}

/**
 * Menus answer to more: to a sign wherever the layout has it, and to plain Control for Command, except in text, where
 * hands that know a shell use it to edit.
 */
export function menuStrokes(event: Event): string[] {
  if (!(event instanceof KeyboardEvent)) return inputStrokes(event)
  const { key, metaKey, ctrlKey, altKey } = event
  const typed = eventStroke({ key, code: '', metaKey, ctrlKey, altKey, shiftKey: false }).toLowerCase()
  if (!/^[a-z]$/i.test(key)) return [...inputStrokes(event), ...(key.length === 1 ? [typed] : [])]
  const standsForCommand = !IS_MAC && !event.shiftKey && !isInTextField(event)
  return [...inputStrokes(event), ...(standsForCommand ? [typed.replace('ctrl', 'meta')] : [])]
}

function keyStrokes(press: KeyboardEvent): string[] {
  return press.isComposing ? [] : eventStrokes(press, { isMac: IS_MAC, isTextField: isInTextField(press) })
}

function isInTextField({ target }: Event): boolean {
  return target instanceof Element && target.matches(':read-write, [readonly]')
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
