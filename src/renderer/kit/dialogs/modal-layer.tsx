import {
  type DialogHTMLAttributes,
  type KeyboardEvent,
  type MouseEvent,
  useEffectEvent,
  useLayoutEffect,
  useRef,
} from 'react'
import { keepKeyboardInside, keepTabInside } from './keep-inside'
import { openDialog, openPopup } from './layers'

interface ModalLayerProps extends DialogHTMLAttributes<HTMLDialogElement> {
  onKeyDown: (press: KeyboardEvent) => void
  /** Called for a press beside what stands in the layer. */
  onOutsidePress?: () => void
  /** For a popup: called when something else opens, to which it gives way. */
  onCovered?: () => void
}

/**
 * Covers the window with something that has the keyboard until it closes, and then gives it back. What lies below
 * hears no key and no pointer, and no command runs.
 */
export function ModalLayer({
  onKeyDown,
  onOutsidePress,
  onCovered,
  children,
  ...attributes
}: ModalLayerProps) {
  const element = useRef<HTMLDialogElement>(null)
  const giveWay = useEffectEvent(() => onCovered?.())
  const isPopup = onCovered !== undefined

  useLayoutEffect(() => {
    const layer = element.current!
    layer.addEventListener('focusout', keepKeyboardInside)
    return isPopup ? openPopup(layer, giveWay) : openDialog(layer)
  }, [isPopup])

  const followKeys = (press: KeyboardEvent<HTMLElement>) => {
    onKeyDown(press)
    keepTabInside(press)
    // React alone goes no further, to whatever has drawn the layer: the shell has to hear of every key.
    press.isPropagationStopped = () => true
  }
  const pressBackdrop = (press: MouseEvent) => {
    if (press.target !== press.currentTarget) return
    // It takes the keyboard neither from the layer nor from where that gives it back to.
    press.preventDefault()
    // The press of a right click is left to the menu event, which would otherwise find what lies below.
    if (press.type === 'contextmenu' || press.button !== 2) onOutsidePress?.()
  }

  return (
    <dialog
      ref={element}
      className="modal-backdrop"
      // It has the keyboard when none of its controls does.
      tabIndex={-1}
      // Chromium's own Escape also ends text compositions, and closes at the second press whatever the page says.
      closedby="none"
      onKeyDown={followKeys}
      onMouseDown={pressBackdrop}
      onContextMenu={pressBackdrop}
      {...attributes}
    >
      {children}
    </dialog>
  )
}
