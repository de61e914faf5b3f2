import { focusAfterDialogs } from '../../kit/dialogs/open-in-order'
import { shell } from '../state/shell-store'
import { leafKindOf } from '../views/view-kinds'

const CONTROLS =
  "[contenteditable='true'], textarea, input:not([type='button']), [tabindex]:not([tabindex='-1'])"

/** Puts the keyboard into a leaf that is about to be drawn. */
export function giveKeyboardTo(leafId: string): void {
  // React draws before the next frame, but a leaf that is new to the window needs one more to be there.
  requestAnimationFrame(() => requestAnimationFrame(() => focusAfterDialogs(() => focusLeaf(leafId))))
}

function focusLeaf(leafId: string): void {
  const focus = leafKindOf(shell.getState(), leafId)?.focus ?? focusFirstControl
  focus(leafId)
}

function focusFirstControl(leafId: string): void {
  const surface = document.querySelector<HTMLElement>(`[data-workbench-leaf-id="${CSS.escape(leafId)}"]`)
  if (!surface) return
  const control = surface.querySelector<HTMLElement>(CONTROLS)
  if (!control) surface.tabIndex = -1
  ;(control ?? surface).focus({ preventScroll: true })
}
