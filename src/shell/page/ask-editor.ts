import type { EditAction } from '../menu-item'
import { answerCore } from './core-connection'
import { focusedElement } from './focused-frame'

const HISTORY_INPUT: Partial<Record<EditAction, string>> = { undo: 'historyUndo', redo: 'historyRedo' }

/** Lets what has the keyboard do a command of the menu itself, when it has a history or a selection of its own. */
export function letEditorsEdit(): void {
  answerCore('shell:edit', (command: EditAction) => !focusedElement().dispatchEvent(wishFor(command)))
}

/** What Chromium would send before it did the same in a text of the page. */
function wishFor(command: EditAction): Event {
  const options = { bubbles: true, cancelable: true, composed: true }
  const inputType = HISTORY_INPUT[command]
  return inputType
    ? new InputEvent('beforeinput', { inputType, ...options })
    : new Event('selectstart', options)
}
