import type { ReactNode } from 'react'
import { PlacedMenu } from './placed-menu'
import './toolbar-menu.css'

/** In pixels of the window. */
const BELOW_BUTTON = 6

interface ToolbarMenuProps {
  label: string
  /** The box of the button that has opened it. */
  anchor: DOMRect
  onClose: () => void
  children: ReactNode
}

/** A menu below a button of the toolbar, with their right edges in one line. */
export function ToolbarMenu({ label, anchor, onClose, children }: ToolbarMenuProps) {
  return (
    <PlacedMenu
      label={label}
      x={anchor.right}
      y={anchor.bottom + BELOW_BUTTON}
      isRightAligned
      startsAtFirstItem
      onClose={onClose}
      className="toolbar-menu"
    >
      {children}
    </PlacedMenu>
  )
}
