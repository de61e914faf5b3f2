/*
 * Draws a labelled dialog inside a popup layer and hands its place to the stylesheet as custom
 * properties. The anchor is measured in window pixels and has to be converted, while the width is
 * in style pixels already and goes in as it is.
 */
import type { ReactNode } from 'react'
import { useInitialFocus } from '../dialogs/use-initial-focus'
import { toStylePixels } from '../look/style-pixels'
import { PopupLayer } from './popup-layer'
import './anchored-popover.css'

interface AnchoredPopoverProps {
  /** The button's box in the window. */
  anchor: DOMRect
  /** In style pixels. */
  width: number
  label: string
  className?: string
  onClose: () => void
  children: ReactNode
}

/** A small dialog above the button that has opened it. */
export function AnchoredPopover({
  anchor,
  width,
  label,
  className = '',
  onClose,
  children,
}: AnchoredPopoverProps) {
  // The ref belongs to the dialog box, which its `tabIndex` of -1 makes focusable without adding a
  // stop for Tab.
  const popover = useInitialFocus<HTMLDivElement>()

  return (
    <PopupLayer label={label} className="status-popover-layer" onClose={onClose}>
      <div
        ref={popover}
        className={`menu status-popover ${className}`}
        role="dialog"
        aria-label={label}
        tabIndex={-1}
        style={{
          '--anchor-left': `${toStylePixels(anchor.left)}px`,
          '--anchor-top': `${toStylePixels(anchor.top)}px`,
          '--popover-width': `${width}px`,
        }}
      >
        {children}
      </div>
    </PopupLayer>
  )
}
