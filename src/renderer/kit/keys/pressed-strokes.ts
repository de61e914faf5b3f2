import { eventStrokes, type KeyPress } from '../../../domain/shortcuts/command-stroke'
import { isEditableTarget } from './is-editable-target'
import { IS_MAC } from './is-mac'

/** The browser's event, or React's. */
type Press = KeyPress & { target: EventTarget | null }

/** Whether a press counts as a stroke such as "Meta+F", which outside macOS is Control+Shift+F, too. */
export function isStroke(press: Press, stroke: string): boolean {
  return pressedStrokes(press).includes(stroke)
}

/** The same where plain Control stands in for Command, as in dialogs and documents. */
export function isControlStroke(press: Press, stroke: string): boolean {
  return isStroke(press, stroke) || (!IS_MAC && isStroke(press, stroke.replace('Meta', 'Ctrl')))
}

/** All that a press counts as, first the stroke that was pressed. */
export function pressedStrokes(press: Press): string[] {
  return eventStrokes(press, { isMac: IS_MAC, isTextField: isEditableTarget(press.target) })
}
