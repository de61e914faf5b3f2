import { useLayoutEffect, useRef } from 'react'
import { contextMenuPosition } from '../../../domain/popups/context-menu-position'
import { classNames } from '../look/class-names'
import { toStylePixels } from '../look/style-pixels'
import { moveInMenu } from './move-in-menu'
import { PopupLayer } from './popup-layer'
import './context-menu.css'

export interface ContextMenuItem {
  label: string
  /** Called when the menu has closed. */
  run: () => void
  /** A key that does the same. */
  keyCap?: string
  isDisabled?: boolean
  /** It deletes or ends something. */
  isDangerous?: boolean
}

interface ContextMenuProps {
  label: string
  /** The pointer's place in the window. */
  x: number
  y: number
  items: readonly ContextMenuItem[]
  onClose: () => void
  className?: string
}

/** A menu at the pointer. The arrow keys, Home and End move through it. */
export function ContextMenu({ label, x, y, items, onClose, className = '' }: ContextMenuProps) {
  const menu = useRef<HTMLDivElement>(null)

  useLayoutEffect(() => {
    const element = menu.current!
    const { left, top } = contextMenuPosition({ x, y }, element.getBoundingClientRect(), {
      width: innerWidth,
      height: innerHeight,
    })
    element.style.left = `${toStylePixels(left)}px`
    element.style.top = `${toStylePixels(top)}px`
    element.focus()
  }, [x, y])

  return (
    <PopupLayer className="context-menu-backdrop" onClose={onClose}>
      <div
        ref={menu}
        className={`menu context-menu ${className}`}
        role="menu"
        aria-label={label}
        tabIndex={-1}
        onKeyDown={moveInMenu}
      >
        {items.map(({ label: text, run, keyCap, isDisabled, isDangerous = false }) => (
          <button
            key={text}
            type="button"
            className={classNames('row', { 'danger-menu-item': isDangerous })}
            role="menuitem"
            disabled={isDisabled}
            onPointerMove={({ currentTarget }) => currentTarget.focus()}
            onClick={() => {
              onClose()
              run()
            }}
          >
            {text}
            {keyCap && <kbd>{keyCap}</kbd>}
          </button>
        ))}
      </div>
    </PopupLayer>
  )
}
