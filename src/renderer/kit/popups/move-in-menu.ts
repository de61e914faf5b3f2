import type { KeyboardEvent } from 'react'

/** The keys of a menu: the arrows, Home and End move through its items. */
export function moveInMenu(press: KeyboardEvent<HTMLElement>): void {
  // A menu within this one has taken the key.
  if (press.defaultPrevented) return
  const items = [...press.currentTarget.querySelectorAll<HTMLElement>(':enabled')]
  const current = items.indexOf(document.activeElement as HTMLElement)
  const targets: Record<string, number> = {
    ArrowDown: (current + 1) % items.length,
    ArrowUp: current > 0 ? current - 1 : items.length - 1,
    Home: 0,
    End: items.length - 1,
  }
  const target = targets[press.key]
  if (target === undefined) return
  press.preventDefault()
  items[target]?.focus()
}
