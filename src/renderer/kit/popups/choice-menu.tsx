/*
 * Lets the entries of a menu close it without being handed a callback: the menu passes its
 * `onClose` down through a context, and an entry calls that before its own action. Placing, focus
 * and the arrow keys are left to `PlacedMenu`.
 */
import type { ReactNode } from 'react'
import { createContext, useContext } from 'react'
import type { MenuPlace } from './placed-menu'
import { PlacedMenu } from './placed-menu'
import './choice-menu.css'

/**
 * The default does nothing, so an entry drawn outside a `ChoiceMenu` still runs its action.
 */
const CloseMenu = createContext(() => {})

/** A menu whose entries, each a `MenuChoice`, come from several hands. */
export function ChoiceMenu({ className = '', children, ...menu }: MenuPlace & { children: ReactNode }) {
  return (
    <PlacedMenu {...menu} className={`choice-menu ${className}`}>
      <CloseMenu value={menu.onClose}>{children}</CloseMenu>
    </PlacedMenu>
  )
}

interface MenuChoiceProps {
  icon: ReactNode
  name: string
  description: string
  isDisabled?: boolean
  /** Called when the menu has closed. */
  onChoose: () => void
}

export function MenuChoice({ icon, name, description, isDisabled, onChoose }: MenuChoiceProps) {
  const closeMenu = useContext(CloseMenu)

  return (
    <button
      type="button"
      className="row"
      role="menuitem"
      disabled={isDisabled}
      onPointerMove={({ currentTarget }) => currentTarget.focus()}
      onClick={() => {
        closeMenu()
        onChoose()
      }}
    >
      {icon}
      <span>
        <strong>{name}</strong>
        <small>{description}</small>
      </span>
    </button>
  )
}
