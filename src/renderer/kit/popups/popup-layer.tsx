import type { ReactNode } from 'react'
import { closeOnEscape } from '../dialogs/close-on-escape'
import { ModalLayer } from '../dialogs/modal-layer'
import './popup-layer.css'

interface PopupLayerProps {
  label: string
  className: string
  onClose: () => void
  children: ReactNode
}

/** Covers the window for as long as a popup is open. A press beside the popup closes it, and so does Escape. */
export function PopupLayer({ label, className, onClose, children }: PopupLayerProps) {
  return (
    <ModalLayer
      className={`window-layer popup-layer ${className}`}
      aria-label={label}
      onKeyDown={press => closeOnEscape(press, onClose)}
      onOutsidePress={onClose}
      onCovered={onClose}
    >
      {children}
    </ModalLayer>
  )
}
