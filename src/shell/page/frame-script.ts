/**
 * Runs in every frame of a window, in a world of its own: the document can neither see it nor call this way.
 * It decides about keys before the document gets them, and reports to the shell.
 */
import { watchDocument } from './document-events'
import { focusedFrame } from './focused-frame'
import type { FrameReport } from './frame-report'
import { watchHeldKeys } from './held-keys'
import { clickedLink } from './links'
import { sendReport } from './send-report'

declare global {
  /** Called in the window's page when the whole window gets or loses the keyboard. */
  var announceWindowFocus: (on: boolean) => boolean
  /** The name of the site that the window's page leaves the keyboard to; empty when it has it itself. */
  var siteWithKeyboard: () => string | undefined
}

const isPage = top === self

watchHeldKeys(report)
watchDocument(isPage ? 'page' : 'frame', report)
if (!isPage) for (const type of ['click', 'auxclick']) addEventListener(type, refuseWebLink)
for (const type of ['focus', 'blur']) addEventListener(type, reportFocus, true)
addEventListener('pointerdown', ({ isTrusted }) => isTrusted && report({ type: 'press' }), true)
if (document.hasFocus()) report({ type: 'focus', on: true })

/**
 * A frame or a browser page that takes the keyboard is no reason for the page to hear that its window lost it. By now the
 * page may have it back, which the shell has still to learn.
 */
globalThis.announceWindowFocus = on =>
  isPage && (on || !document.hasFocus()) && dispatchEvent(new FocusEvent(on ? 'focus' : 'blur'))
globalThis.siteWithKeyboard = () => {
  const frame = focusedFrame()
  return isPage ? (frame?.localName === 'controlledframe' ? frame.id : '') : undefined
}

function reportFocus(event: Event): void {
  if (!event.isTrusted || event.target !== window) return
  if (isPage) event.stopImmediatePropagation()
  report({ type: 'focus', on: event.type === 'focus' })
}

/** Chromium would put an error page in place of the document, because frames may not show web pages. */
function refuseWebLink(event: Event): void {
  if (/^https?:/.test(clickedLink(event)?.href ?? '')) event.preventDefault()
}

function report(message: FrameReport): void {
  sendReport(message)
}
