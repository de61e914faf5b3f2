import { eventStroke } from '../../domain/shortcuts/command-stroke'

/** The stroke of a key, a wheel step or a side button, in lower case; undefined for every other event. */
export function inputStroke(event: Event): string | undefined {
  if (event instanceof KeyboardEvent) return event.isComposing ? undefined : eventStroke(event).toLowerCase()
  if (!(event instanceof MouseEvent)) return undefined
  const key = event instanceof WheelEvent ? wheelStep(event) : SIDE_BUTTONS[event.button]
  if (!key) return undefined
  const { metaKey, ctrlKey, altKey, shiftKey } = event
  return eventStroke({ metaKey, ctrlKey, altKey, shiftKey, key, code: '' }).toLowerCase()
}

const SIDE_BUTTONS: Record<number, string> = { 3: 'MouseBack', 4: 'MouseForward' }

function wheelStep({ deltaY }: WheelEvent): string | undefined {
  if (deltaY === 0) return undefined
  return deltaY < 0 ? 'WheelUp' : 'WheelDown'
}
