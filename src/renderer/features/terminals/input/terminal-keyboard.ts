import { focusAfterDialogs } from '../../../kit/dialogs/open-in-order'
import { isEditableTarget } from '../../../kit/keys/is-editable-target'
import { frontLeafId } from '../../../model/selection/front-view'
import { mayTakeKeyboard } from '../../../model/selection/leaf-keyboard'
import { shell } from '../../../model/state/shell-store'

/** Gives the keyboard to a pane when it is selected, and at once when it is by now. */
export function followSelection(input: HTMLElement, paneId: string): () => void {
  return shell.subscribe(
    state => frontLeafId(state) === paneId,
    isSelected => {
      // A dialog may have been open for longer than this pane, which comes anew with a lost connection.
      if (isSelected) focusAfterDialogs(() => mayTakeKeyboard() && input.focus({ preventScroll: true }))
    },
    { fireImmediately: true },
  )
}

/** Gives the keyboard back to a pane when whatever has had it needs it no more. */
export function keepKeyboard(input: HTMLElement, isFocused: () => boolean): () => void {
  const listening = new AbortController()
  const { signal } = listening
  const reclaimFrom = (isFree: (active: Element | null) => boolean) => () =>
    requestAnimationFrame(() => {
      if (!signal.aborted && isFocused() && !isPopupOpen() && isFree(document.activeElement)) {
        input.focus({ preventScroll: true })
      }
    })
  // Not taken by the press itself, it also comes back here from the menu or dialog that a button opens, and what is
  // typed right after a press on an empty spot arrives.
  const keep = (press: MouseEvent) => {
    const isElsewhere = press.target instanceof Element && !needsPress(press.target)
    if (isElsewhere && document.activeElement === input) press.preventDefault()
  }
  document.addEventListener('mousedown', keep, { signal })
  document.addEventListener('pointerup', reclaimFrom(needsNoKeys), { signal })
  // Also on the way of Tab from the last control to the first, the window loses the keyboard and gets it again.
  addEventListener('focus', reclaimFrom(isNobody), { signal })
  document.addEventListener('visibilitychange', reclaimFrom(isNobody), { signal })
  return () => listening.abort()
}

/** Whether a press there begins something that the page itself does: take the keyboard, select text, drag. */
function needsPress(target: Element): boolean {
  const user = target.closest(
    'button, a, input, textarea, select, label, summary, [tabindex], [contenteditable], [draggable="true"]',
  )
  return user
    ? !user.matches('button:not([role="combobox"])')
    : getComputedStyle(target).userSelect !== 'none'
}

function isPopupOpen(): boolean {
  // Some menus stay in the page while they are closed.
  const inFront = document.querySelectorAll('.modal-backdrop, .popup-layer, [role="menu"]')
  return [...inFront].some(element => element.checkVisibility())
}

/** Whether the element that has the keyboard after a press can do without it. */
function needsNoKeys(active: Element | null): boolean {
  if (isNobody(active)) return true
  if (isEditableTarget(active) || active.matches('[role="textbox"]')) return false
  // The open list of a select would close with the loss.
  if (active.matches('[role="combobox"][aria-expanded="true"]')) return false
  // Keys have led to it, not the press.
  if (active.matches('button:focus-visible')) return false
  // What was made to be used by keys keeps it, except for dividers.
  const reachable = active.closest('[tabindex]')
  return !reachable || reachable.matches('[role="separator"]')
}

/** Whether no element has the keyboard. */
export function isNobody(active: Element | null): active is null {
  return !active || active === document.body || !active.isConnected
}
