import { isEditableTarget } from '../../kit/keys/is-editable-target'

export const LEAF = '[data-workbench-leaf-id]'
export const CONTROLS =
  "[contenteditable='true'], textarea, input:not([type='button']), [tabindex]:not([tabindex='-1'])"

/** Whether the element has a use for keys. One that was merely pressed may have none. */
export function needsKeys(element: Element | null, isPressed: boolean): element is Element {
  if (!element || element === document.body || !element.isConnected) return false
  if (!isInPage(element) || isEditableTarget(element)) return true
  // It has the keyboard only until there is something in it that can take it.
  if (element.matches('[tabindex="-1"]') && element.querySelector(CONTROLS)) return false
  // The open list of a select would close with the loss.
  if (!isPressed || element.matches('[role="combobox"][aria-expanded="true"]')) return true
  // What was made to be used by keys keeps it, except for dividers.
  const reachable = element.closest('[tabindex]')
  return reachable !== null && !reachable.matches(`[role="separator"], ${LEAF}`)
}

/** Sites and the shell's own questions stand beside its body. */
export function isInPage(element: Element): boolean {
  return document.body.contains(element)
}

/** Whether a press there begins something that the page itself does: take the keyboard, select text, drag. */
export function needsPress(target: Element): boolean {
  const user = target.closest(
    'button, a, input, textarea, select, label, summary, [tabindex], [contenteditable], [draggable="true"]',
  )
  return user
    ? !user.matches('button:not([role="combobox"])')
    : getComputedStyle(target).userSelect !== 'none'
}

export function isInShell(element: Element): boolean {
  return !isInPage(element) && !/frame$/.test(element.localName)
}
