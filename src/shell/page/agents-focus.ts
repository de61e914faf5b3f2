import { isModifierKey } from '../../domain/shortcuts/command-stroke'
import { focusedElement } from './focused-frame'
import type { PageUser } from './frame-report'
import { drop, hasAgentPressed, isAgentsKey } from './held-keys'

declare global {
  /** Who has used the page last, also before this document came. */
  var pageUser: PageUser
}

const CONTROLS = 'a, button, summary, input, select'

/**
 * A button that an agent has pressed has the focus, or one that has come up since, maybe in the next document. Its user,
 * who comes there and presses Space to read on, would press it, or change a choice by an arrow. Instead, the first such key
 * only takes the focus away. What can be written in keeps it, since they see its caret. Has to come after what tells of the
 * user's input.
 */
export function keepKeysFromAgentsFocus(): void {
  let wasAgentLast: boolean | undefined
  let agentsFocus: HTMLElement | undefined
  const watch = <Type extends 'mousedown' | 'keydown'>(
    type: Type,
    hear: (event: WindowEventMap[Type]) => void,
  ) => addEventListener(type, event => event.isTrusted && hear(event), true)

  watch('mousedown', () => {
    wasAgentLast = hasAgentPressed()
    if (!wasAgentLast) agentsFocus = undefined
  })
  watch('keydown', event => {
    if (isModifierKey(event.key)) return
    wasAgentLast = isAgentsKey(event)
    const focused = focusedElement()
    if (wasAgentLast || focused !== agentsFocus) return
    if (isFor(focused, event)) {
      drop(event)
      focused.blur()
    } else if (!focused.matches(CONTROLS)) {
      // It takes text in a way of its own, as a canvas can, and has it from its user now.
      agentsFocus = undefined
    }
  })
  addEventListener(
    'focusin',
    () => {
      const focused = focusedElement()
      // It hears of it again when its user turns to the page.
      if (focused !== agentsFocus)
        agentsFocus = (wasAgentLast ?? globalThis.pageUser === 'agent') ? focused : undefined
    },
    true,
  )
}

/** Whether the key presses it, or changes what is chosen. */
function isFor(control: HTMLElement, { key }: KeyboardEvent): boolean {
  if (control.matches(':read-write') || control.editContext) return false
  return (
    key === 'Enter' || key === ' ' || (control.matches('input, select') && /^(Arrow|Page|Home|End)/.test(key))
  )
}
