import { focusAfterDialogs } from '../../kit/dialogs/open-in-order'
import { isEditableTarget } from '../../kit/keys/is-editable-target'
import { shell } from '../state/shell-store'
import { leafKindOf } from '../views/view-kinds'
import { frontLeafId } from './front-view'

const CONTROLS =
  "[contenteditable='true'], textarea, input:not([type='button']), [tabindex]:not([tabindex='-1'])"

/** Puts the keyboard into a leaf that is about to be drawn. */
export function giveKeyboardTo(leafId: string): void {
  onceDrawn(() => focusAfterDialogs(() => focusLeaf(leafId)))
}

/** Does the same for a leaf that has come in front, as far as it may take the keyboard. */
export function offerKeyboardTo(leafId: string): void {
  onceDrawn(() => focusAfterDialogs(() => mayTakeKeyboard() && focusLeaf(leafId)))
}

/** When the front changes by itself, a text field or a tree beside the leaves keeps the keyboard. */
export function mayTakeKeyboard(): boolean {
  const { activeElement } = document
  if (!shell.getState().isFrontByItself || activeElement?.closest('[data-workbench-leaf-id]')) return true
  return !isEditableTarget(activeElement) && !activeElement?.closest('[role="tree"]')
}

/** Puts it back into the leaf in front when something else has had it for a while, and nobody has it now. */
export function returnKeyboard(): void {
  const giveBack = () => {
    const leafId = frontLeafId(shell.getState())
    if (leafId && document.activeElement === document.body) focusLeaf(leafId)
  }
  onceDrawn(() => focusAfterDialogs(giveBack))
}

/** React draws before the next frame, but a leaf that is new to the window needs one more to be there. */
function onceDrawn(act: () => void): void {
  requestAnimationFrame(() => requestAnimationFrame(act))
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
