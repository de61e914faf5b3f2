import { focusedElement } from './focused-frame'

/**
 * Chromium undoes the latest edit of the whole document, wherever that was made: with a dialog open, in the text behind
 * it. Here it only acts where the user is.
 */
export function keepUndoInPlace(): void {
  addEventListener('beforeinput', refuseElsewhere, true)
}

function refuseElsewhere(event: InputEvent): void {
  if (!event.isTrusted || !event.inputType.startsWith('history')) return
  const [edited] = event.composedPath()
  const focused = focusedElement()
  if (edited instanceof Element && isText(focused) && layerOf(edited) === layerOf(focused)) return
  event.preventDefault()
  event.stopImmediatePropagation()
}

function isText(element: Element): boolean {
  return element.matches(':read-write')
}

function layerOf(element: Element): Node {
  return element.closest('dialog') ?? element.getRootNode()
}
