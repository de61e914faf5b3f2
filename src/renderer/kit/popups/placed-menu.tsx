import type { ReactNode } from 'react'
import { useLayoutEffect, useRef } from 'react'
import { contextMenuPosition } from '../../../domain/popups/context-menu-position'
import { toStylePixels } from '../look/style-pixels'
import { moveInMenu } from './move-in-menu'
import { PopupLayer } from './popup-layer'
import './placed-menu.css'

export interface MenuPlace {
  label: string
  /** Its upper left corner in the window, as far as there is room. */
  x: number
  y: number
  /** "x" is where its right edge stands. */
  isRightAligned?: boolean
  /** For a menu that a key has opened. */
  startsAtFirstItem?: boolean
  onClose: () => void
  className?: string
}

/** A menu above the window. The arrow keys, Home and End move through it. */
export function PlacedMenu({
  label,
  x,
  y,
  isRightAligned,
  startsAtFirstItem,
  onClose,
  className,
  children,
}: MenuPlace & { children: ReactNode }) {
  const menu = useRef<HTMLDivElement>(null)

  useLayoutEffect(() => {
    const element = menu.current!
    const box = element.getBoundingClientRect()
    const { left, top } = contextMenuPosition({ x: isRightAligned ? x - box.width : x, y }, box, {
      width: innerWidth,
      height: innerHeight,
    })
    element.style.left = `${toStylePixels(left)}px`
    element.style.top = `${toStylePixels(top)}px`
    const first = startsAtFirstItem ? element.querySelector<HTMLElement>(':enabled') : null
    const focused = first ?? element
    focused.focus()
  }, [x, y, isRightAligned, startsAtFirstItem])

  return (
    <PopupLayer label={label} className="context-menu-backdrop" onClose={onClose}>
      <div
        ref={menu}
        className={`menu placed-menu ${className}`}
        role="menu"
        aria-label={label}
        tabIndex={-1}
        onKeyDown={moveInMenu}
      >
        {children}
      </div>
    </PopupLayer>
  )
}
