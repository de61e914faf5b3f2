import { type MouseEvent, type ReactNode, useLayoutEffect, useRef } from 'react'
import { closeOnEscape } from '../dialogs/close-on-escape'
import './popup-layer.css'

interface PopupLayerProps {
  className: string
  onClose: () => void
  children: ReactNode
}

/**
 * Covers the window for as long as a popup is open. It lies above everything else, wherever it is rendered. A press
 * beside the popup closes it and reaches nothing below, and so does Escape.
 */
export function PopupLayer({ className, onClose, children }: PopupLayerProps) {
  const layer = useRef<HTMLDivElement>(null)

  useLayoutEffect(() => {
    const element = layer.current
    element?.showPopover()
    // Hiding, unlike removing, gives the keyboard back to where it was.
    return () => element?.hidePopover()
  }, [])

  const closeBeside = (press: MouseEvent) => {
    if (press.target !== press.currentTarget) return
    press.preventDefault()
    onClose()
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: what can be used stands in it
    <div
      ref={layer}
      popover="auto"
      className={`window-layer popup-layer ${className}`}
      // The press of a right click is left to the menu event, which would otherwise find what lies below.
      onMouseDown={press => press.button !== 2 && closeBeside(press)}
      onContextMenu={closeBeside}
      onKeyDown={press => closeOnEscape(press, onClose)}
      // A dialog that opens closes every popup.
      onToggle={({ newState }) => newState === 'closed' && onClose()}
    >
      {children}
    </div>
  )
}
