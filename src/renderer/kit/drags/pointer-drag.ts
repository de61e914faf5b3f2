import './pointer-drag.css'
import { isEditableTarget } from '../keys/is-editable-target'
import { afterRelease } from './after-release'
import { createElementDragGhost, createLabelDragGhost, placeDragGhost } from './drag-ghost'
import { swallowClickOfNextRelease, swallowNextClick } from './swallow-click'

/** The press, as the browser or React hands it to the handler of the pressed element. */
export type DragPress = Pick<PointerEvent, 'button' | 'isPrimary' | 'clientX' | 'clientY' | 'currentTarget'>

interface PointerDrag {
  /** The pointer has moved far enough to tell a drag from a click. */
  start(): void
  /** Every move from then on, the first one included. */
  move?(event: PointerEvent): void
  /** Only called after `start`. */
  end(outcome: DragOutcome): void
  /** False for a drag without a ghost. */
  ghost?: false
  /** Shown in place of a copy of the pressed element. */
  ghostLabel?: string
}

export interface DragOutcome {
  cancelled: boolean
  /** Whether a drop target has taken what was dragged. */
  handled: boolean
}

const START_DISTANCE = 4

let isDropHandled = false

/** For drop targets, in their own handler of the release. */
export function markPointerDropHandled(): void {
  isDropHandled = true
}

/** Turns a press into a drag as soon as the pointer has moved a little. Until then it stays a click. */
export function startPointerDrag(press: DragPress, drag: PointerDrag): void {
  if (press.button !== 0 || !press.isPrimary) return
  const { clientX, clientY } = press
  const pressed = press.currentTarget as HTMLElement
  /** The press itself is about to take the keyboard. */
  const typedInto = isEditableTarget(document.activeElement) ? (document.activeElement as HTMLElement) : null
  const listening = new AbortController()
  let hasBegun = false
  let ghost: HTMLElement | undefined

  const { signal } = listening
  addEventListener('pointermove', move, { capture: true, signal })
  addEventListener('pointerup', release, { capture: true, signal })
  addEventListener('pointercancel', cancel, { capture: true, signal })
  addEventListener('keydown', cancelOnEscape, { capture: true, signal })
  // In the capture phase the window would also hear of every element that loses the focus.
  addEventListener('blur', cancel, { signal })

  function move(event: PointerEvent): void {
    if (!hasBegun && Math.hypot(event.clientX - clientX, event.clientY - clientY) < START_DISTANCE) return
    if (!hasBegun) begin()
    if (ghost) placeDragGhost(ghost, event)
    drag.move?.(event)
  }

  function begin(): void {
    hasBegun = true
    isDropHandled = false
    // Without its cursor, a text that has the keyboard would lose what is typed next.
    if (!isEditableTarget(document.activeElement)) getSelection()?.removeAllRanges()
    document.body.classList.add('is-pointer-dragging')
    if (drag.ghostLabel !== undefined) ghost = createLabelDragGhost(drag.ghostLabel)
    else if (drag.ghost !== false) ghost = createElementDragGhost(pressed)
    drag.start()
  }

  function release(): void {
    // From now on, Escape is meant for what the press has led to.
    removeEventListener('keydown', cancelOnEscape, true)
    if (hasBegun) swallowNextClick()
    // Drop targets hear of the release after the window does, and may still take the drop.
    afterRelease(() => finish('released'))
  }

  function cancel(): void {
    finish('cancelled')
  }

  function cancelOnEscape(event: KeyboardEvent): void {
    if (event.key !== 'Escape') return
    event.preventDefault()
    event.stopImmediatePropagation()
    cancel()
  }

  function finish(ending: 'released' | 'cancelled'): void {
    if (signal.aborted) return
    listening.abort()
    if (!hasBegun) return
    ghost?.remove()
    document.body.classList.remove('is-pointer-dragging')
    if (pressed.contains(document.activeElement)) typedInto?.focus({ preventScroll: true })
    const cancelled = ending === 'cancelled'
    if (cancelled) swallowClickOfNextRelease()
    const handled = isDropHandled && !cancelled
    isDropHandled = false
    drag.end({ cancelled, handled })
  }
}
