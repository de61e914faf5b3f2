import { typedAt } from '../../../domain/typing-pause'

/** Longer than between two presses of somebody who types or presses on. */
const PAUSE_MS = 500

/**
 * A site could let its user type or press quickly, and open a dialog below that which takes the rest for an answer. So
 * the dialog hears nothing before there has been a pause.
 */
export function afterPause(
  dialog: HTMLElement,
  takeKey: (event: KeyboardEvent) => void,
): (event: KeyboardEvent) => void {
  let lastAt = performance.now()
  let hasPaused = false
  const isMeant = (event: Event): boolean => {
    // The end of a long press is no new one.
    const isPress = event.type === 'keydown' || event.type === 'pointerdown'
    const time = typedAt(event, performance.now())
    hasPaused ||= isPress && time - lastAt > PAUSE_MS
    lastAt = time
    if (!hasPaused) {
      event.preventDefault()
      event.stopPropagation()
    }
    return hasPaused
  }
  for (const type of ['pointerdown', 'click', 'dblclick']) dialog.addEventListener(type, isMeant, true)
  return event => {
    if (isMeant(event)) takeKey(event)
  }
}
