import { isModifierKey } from '../../domain/shortcuts/command-stroke'
import { formatsText, isBrowserAction, isReservedStroke } from './browser-action'
import type { FrameReport, FrameSetup } from './frame-report'
import { isAgentsKey } from './held-keys'
import { inputStrokes, menuStrokes } from './input-stroke'
import { isWheelStep } from './wheel-steps'

declare global {
  /** Set by the shell, and again when the strokes change. */
  var frameSetup: FrameSetup
}

/** The shell has only to know that the pointer is in use. */
const NEXT_MOVE_MS = 1000

/**
 * Decides about keys, wheel steps and buttons before the document gets them, and about what it has left alone. Events
 * that a script has made do nothing here.
 */
export function watchDocument(kind: 'page' | 'frame' | 'site', report: (message: FrameReport) => void): void {
  addEventListener('keydown', reportModifier, true)
  addEventListener('keyup', reportModifier, true)
  let movedAt = Number.NEGATIVE_INFINITY
  addEventListener('pointermove', reportPointer, true)
  for (const type of ['keydown', 'wheel', 'mouseup', 'contextmenu']) {
    addEventListener(type, beforeDocument, { capture: true, passive: false })
  }
  // In the first site of a tab, Chromium does not wait for a listener as early as this one, and zooms the whole window.
  if (kind === 'site') {
    addEventListener('pageshow', () => {
      removeEventListener('wheel', beforeDocument, true)
      addEventListener('wheel', beforeDocument, { capture: true, passive: false })
    })
  }

  function reportPointer({ isTrusted, timeStamp }: Event): void {
    if (!isTrusted || timeStamp - movedAt < NEXT_MOVE_MS) return
    movedAt = timeStamp
    report({ type: 'pointer' })
  }

  function beforeDocument(event: Event): void {
    if (!event.isTrusted) return
    const name = frameSetup.taken[inputStrokes(event).find(stroke => stroke in frameSetup.taken) ?? '']
    if (kind !== 'page' && name !== undefined && !isAgentsKey(event)) {
      event.preventDefault()
      event.stopImmediatePropagation()
      if (isRepeated(event)) return
      // What is typed next belongs to where this leads.
      const heard = kind === 'site' && event instanceof KeyboardEvent ? holdAfterStroke() : undefined
      report({ type: 'taken', name, heard })
      return
    }
    // A site could keep an event from the listener below, and Chromium would close or reload the whole window.
    if (kind === 'site' && isReservedStroke(event)) {
      giveToMenu(event)
      return
    }
    // Added anew for every event, it is called after all listeners of the document.
    removeEventListener(event.type, afterDocument)
    addEventListener(event.type, afterDocument, { passive: false })
  }

  function afterDocument(event: Event): void {
    // Typing and editing stay with Chromium, even where a menu shows their keys.
    if (!event.isTrusted || event.defaultPrevented || (kind === 'site' && formatsText(event))) return
    if (isBrowserAction(event)) giveToMenu(event)
  }

  function giveToMenu(event: Event): void {
    event.preventDefault()
    if (isAgentsKey(event)) return
    const stroke = menuStrokes(event).find(stroke => frameSetup.menu.includes(stroke))
    if (stroke && !isRepeated(event)) report({ type: 'menu', stroke })
  }

  function reportModifier(event: KeyboardEvent): void {
    if (!event.isTrusted || event.repeat || isAgentsKey(event)) return
    const press = event.type === 'keydown'
    if (isModifierKey(event.key)) report({ type: 'modifier', press, key: event.key })
    else if (press) report({ type: 'modifier', press, key: '' })
  }
}

/** Whether an event only goes on with what an earlier one has begun. */
function isRepeated(event: Event): boolean {
  if (event instanceof WheelEvent) return !isWheelStep(event)
  return event instanceof KeyboardEvent && event.repeat
}
