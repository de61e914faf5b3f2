import { CONTROL_STOPPED } from '../../domain/browser-automation/browser-command'

let hasPressed = false

/** What is pressed after this is the user's, as long as the agent only gives text to the page. */
export function forgetPress(): void {
  hasPressed = false
  addEventListener('mousedown', notePress, true)
}

/** The core hears of a press later than the document, most of all from a busy one. */
export function requireNoPress(): void {
  if (hasPressed) throw new Error(CONTROL_STOPPED)
}

function notePress({ isTrusted }: Event): void {
  hasPressed ||= isTrusted
}
