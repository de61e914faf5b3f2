/**
 * Runs in every frame of a window, in a world of its own: the document can neither see it nor call this way.
 * It decides about keys before the document gets them, and reports to the shell.
 */
import { isModifierKey } from '../../domain/shortcuts/command-stroke'
import { isBrowserAction } from './browser-action'
import type { FrameReport, FrameSetup } from './frame-report'
import { inputStrokes, menuStrokes } from './input-stroke'
import { clickedLink } from './links'

declare global {
  /** Set by the shell, and again when the strokes change. */
  var frameSetup: FrameSetup
  /** Called in the window's page when the whole window gets or loses the keyboard. */
  var announceWindowFocus: (on: boolean) => boolean
  function reportToShell(report: string): void
}

const isPage = top === self

addEventListener('keydown', reportModifier, true)
addEventListener('keyup', reportModifier, true)
for (const type of ['keydown', 'wheel', 'mouseup', 'contextmenu']) {
  addEventListener(type, beforeDocument, { capture: true, passive: false })
}
if (!isPage) for (const type of ['click', 'auxclick']) addEventListener(type, refuseWebLink)
for (const type of ['focus', 'blur']) addEventListener(type, reportFocus, true)
if (document.hasFocus()) report({ type: 'focus', on: true })

/** A frame or a browser page that takes the keyboard is no reason for the page to hear that its window lost it. */
globalThis.announceWindowFocus = on => isPage && dispatchEvent(new FocusEvent(on ? 'focus' : 'blur'))

function reportFocus(event: Event): void {
  if (!event.isTrusted || event.target !== window) return
  if (isPage) event.stopImmediatePropagation()
  report({ type: 'focus', on: event.type === 'focus' })
}

function beforeDocument(event: Event): void {
  const name = frameSetup.taken[inputStrokes(event).find(stroke => stroke in frameSetup.taken) ?? '']
  if (isPage || name === undefined) {
    // Added anew for every event, it is called after all listeners of the document.
    removeEventListener(event.type, afterDocument)
    addEventListener(event.type, afterDocument, { passive: false })
    return
  }
  event.preventDefault()
  event.stopImmediatePropagation()
  if (!isRepeated(event)) report({ type: 'taken', name })
}

function afterDocument(event: Event): void {
  // Typing and editing stay with Chromium, even where a menu shows their keys.
  if (event.defaultPrevented || !isBrowserAction(event)) return
  event.preventDefault()
  const stroke = menuStrokes(event).find(stroke => frameSetup.menu.includes(stroke))
  if (stroke && !isRepeated(event)) report({ type: 'menu', stroke })
}

/** Chromium would put an error page in place of the document, because frames may not show web pages. */
function refuseWebLink(event: Event): void {
  if (/^https?:/.test(clickedLink(event)?.href ?? '')) event.preventDefault()
}

function reportModifier(event: KeyboardEvent): void {
  if (event.repeat) return
  const press = event.type === 'keydown'
  if (isModifierKey(event.key)) report({ type: 'modifier', press, key: event.key })
  else if (press) report({ type: 'modifier', press, key: '' })
}

function isRepeated(event: Event): boolean {
  return event instanceof KeyboardEvent && event.repeat
}

function report(message: FrameReport): void {
  reportToShell(JSON.stringify(message))
}
