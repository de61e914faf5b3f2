import {
  type DialogHTMLAttributes,
  type KeyboardEvent,
  type MouseEvent,
  useLayoutEffect,
  useRef,
} from 'react'
import { keepKeyboardInside } from './keep-keyboard-inside'
import { openInOrder } from './open-in-order'

interface ModalLayerProps extends DialogHTMLAttributes<HTMLDialogElement> {
  onKeyDown: (press: KeyboardEvent) => void
  /** Called for a press beside what stands in the layer. */
  onOutsidePress?: () => void
}

/**
 * Covers the window with something that has the keyboard until it closes, and then gives it back. No command runs
 * while it is there.
 */
export function ModalLayer({ onOutsidePress, children, ...attributes }: ModalLayerProps) {
  const element = useRef<HTMLDialogElement>(null)

  useLayoutEffect(() => {
    keepKeyboardInside(element.current!)
    return openInOrder(element.current!)
  }, [])

  const pressBackdrop = (press: MouseEvent) => {
    if (press.target !== press.currentTarget) return
    // It takes the keyboard neither from the dialog nor from where that gives it back to.
    press.preventDefault()
    onOutsidePress?.()
  }

  return (
    <dialog
      ref={element}
      className="modal-backdrop"
      // It has the keyboard when none of its controls does.
      tabIndex={-1}
      // Chromium's own Escape also ends text compositions, and closes at the second press whatever the page says.
      closedby="none"
      onMouseDown={pressBackdrop}
      {...attributes}
    >
      {children}
    </dialog>
  )
}
