import { isModifierKey } from '../../domain/shortcuts/command-stroke'
import { focusedElement, focusedFrame } from './focused-frame'
import { hasAgentActed, isAgentsKey } from './held-keys'
import type { DocumentReport } from './site-report'
import { isSentToSite } from './wall-time'

declare global {
  /** A command of an agent begins or ends, which may move the focus. */
  var followAgent: (isAtWork: boolean) => void
  /** Comes before what the user types: what only an agent has focused gets nothing of that. */
  var returnUsersFocus: () => void
  /** The user goes on in another document of the page, and may lead the focus here without a press. */
  var forgetAgentsFocus: () => void
}

/** What was focused before an agent came; nothing once the user has pressed something in the page since. */
let usersFocus: HTMLElement | undefined
/** Form fields keep their own. */
let usersSelection: Range | undefined

/**
 * The first key that the user presses where only an agent has been is not for what has the focus there, such as a button
 * that would be pressed again. It is typed again once they have theirs back. Has to come after what takes strokes from the
 * site: those lead its user elsewhere, and the agent goes on here.
 */
export function keepKeysFromAgentsFocus(
  report: (message: DocumentReport) => void,
  holdKey: (press: KeyboardEvent) => void,
): void {
  globalThis.followAgent = isAtWork => {
    if (isAtWork && !usersFocus) rememberFocus()
    // After an agent's press, a site may move the focus at any time.
    if (!isAtWork && !hasAgentActed() && focusedElement() === usersFocus) usersFocus = undefined
  }
  globalThis.returnUsersFocus = () => {
    if (!isAgentsFocus() || !document.hasFocus()) return
    focusedElement().blur()
    usersFocus?.focus({ preventScroll: true })
    if (usersSelection && usersFocus?.isContentEditable) {
      getSelection()?.removeAllRanges()
      getSelection()?.addRange(usersSelection)
    }
    goOn()
  }
  globalThis.forgetAgentsFocus = () => {
    usersFocus = undefined
  }
  addEventListener(
    'mousedown',
    ({ isTrusted }) => isTrusted && globalThis.hasAgentsTypingEnded() && goOn(),
    true,
  )
  addEventListener('keydown', hearKey, true)

  function hearKey(press: KeyboardEvent): void {
    const { key, isTrusted, defaultPrevented } = press
    if (!isTrusted || defaultPrevented || isAgentsKey(press) || isModifierKey(key)) return
    if (!isAgentsFocus()) {
      goOn()
      return
    }
    globalThis.returnUsersFocus()
    // What an input method makes of a key comes by itself.
    if (key === 'Process' || key === 'Dead' || isSentToSite(press)) return
    report({ type: 'astray', heard: holdAfterStroke() })
    holdKey(press)
  }

  function goOn(): void {
    if (usersFocus) report({ type: 'resumed' })
    usersFocus = undefined
  }
}

function rememberFocus(): void {
  const selection = getSelection()
  usersFocus = focusedElement()
  usersSelection = selection?.rangeCount ? selection.getRangeAt(0).cloneRange() : undefined
}

/** A frame decides for itself. */
function isAgentsFocus(): boolean {
  return usersFocus !== undefined && focusedElement() !== usersFocus && !focusedFrame()
}
