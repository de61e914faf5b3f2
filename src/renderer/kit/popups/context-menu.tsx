import { Fragment } from 'react'
import { classNames } from '../look/class-names'
import type { MenuPlace } from './placed-menu'
import { PlacedMenu } from './placed-menu'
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
  /** A line stands above it. */
  beginsGroup?: boolean
}

interface ContextMenuProps extends MenuPlace {
  items: readonly ContextMenuItem[]
}

/** A menu at the pointer. */
export function ContextMenu({ items, onClose, className = '', ...menu }: ContextMenuProps) {
  return (
    <PlacedMenu {...menu} className={`context-menu ${className}`} onClose={onClose}>
      {items.map(({ label: text, run, keyCap, isDisabled, isDangerous = false, beginsGroup }) => (
        <Fragment key={text}>
          {beginsGroup && <hr />}
          <button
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
        </Fragment>
      ))}
    </PlacedMenu>
  )
}
