import { focusedElement } from './focused-frame'
import { drop, hasAgentPressed, isAgentsKey } from './held-keys'

/**
 * A button that an agent has pressed has the focus. Its user, who comes there and presses Space to read on, would press
 * it again, or change a choice by other keys. Instead, the first such key only takes the focus away. What can be written
 * in keeps it, since they see its caret. Has to come after what tells of the user's input.
 */
export function keepKeysFromAgentsFocus(): void {
  let agentsFocus: HTMLElement | undefined
  addEventListener(
    'focusin',
    () => {
      const focused = focusedElement()
      // It hears of it again when its user turns to the page.
      if (focused !== agentsFocus) agentsFocus = hasAgentPressed() ? focused : undefined
    },
    true,
  )
  addEventListener(
    'mousedown',
    ({ isTrusted }) => {
      if (isTrusted && !hasAgentPressed()) agentsFocus = undefined
    },
    true,
  )
  addEventListener(
    'keydown',
    event => {
      const focused = focusedElement()
      if (!event.isTrusted || isAgentsKey(event) || focused !== agentsFocus || !isFor(focused, event)) return
      drop(event)
      focused.blur()
    },
    true,
  )
}

/** Whether the key does something to a button, a link or a choice. */
function isFor(control: HTMLElement, { key, ctrlKey, metaKey, altKey }: KeyboardEvent): boolean {
  if (control.matches(':read-write') || control.editContext) return false
  if (key === 'Enter' || key === ' ') return true
  const isStroke = ctrlKey || metaKey || altKey
  return (
    control.matches('input, select') && !isStroke && (key.length === 1 || /^(Arrow|Page|Home|End)/.test(key))
  )
}
