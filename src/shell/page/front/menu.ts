/*
 * Builds a list of buttons and separators in which pointer and keys share one active item. The
 * owner puts the list into the tree and passes keys on to it. Enter and Space click the active
 * item, so both ways of choosing end in the same handler.
 */
import type { MenuEntry } from '../menu-entry'
import { element } from './element'
import { spoken } from './spoken'

export interface Menu {
  readonly list: HTMLElement
  /** Moves the active item or chooses it. */
  takeKey(key: string): void
}

/** The list of a menu. `choose` gets the number of the chosen item, and removes the list. */
export function createMenu(entries: MenuEntry[], choose: (id: number) => void): Menu {
  let active: HTMLButtonElement | undefined
  const activate = (item: HTMLButtonElement | undefined) => {
    active?.classList.remove('is-active')
    active = item
    active?.classList.add('is-active')
  }

  const list = element('div', { className: 'menu', role: 'menu' })
  list.onmousedown = event => event.preventDefault()
  for (const entry of entries) {
    if (entry === 'line') {
      list.append(element('div', { className: 'menu-line', role: 'separator' }))
      continue
    }
    const item = menuItem(entry)
    item.onpointerenter = () => activate(item)
    item.onpointerleave = () => activate(undefined)
    // A press that began on the menu's title ends here without a click.
    item.onpointerup = () => item.click()
    // A click may still follow the one made on `pointerup`. The first has removed the list by
    // then, so the second chooses nothing.
    item.onclick = () => list.isConnected && choose(entry.id)
    list.append(item)
  }

  const step = (by: 1 | -1) => {
    const items = [...list.querySelectorAll<HTMLButtonElement>('.menu-item:enabled')]
    // With none active, down goes from -1 to 0, and up from 0 to -1, which `at` takes as the last.
    // Down from the last of 4 gives 4 % 4 = 0.
    const from = active ? items.indexOf(active) : by === 1 ? -1 : 0
    activate(items.at((from + by) % items.length))
    spoken.textContent = [...(active?.children ?? [])].map(({ textContent }) => textContent).join(', ')
  }

  return {
    list,
    takeKey(key) {
      if (key === 'ArrowDown') step(1)
      else if (key === 'ArrowUp') step(-1)
      else if (key === 'Enter' || key === ' ') active?.click()
    },
  }
}

function menuItem({ label, detail, off }: Exclude<MenuEntry, 'line'>): HTMLButtonElement {
  return element(
    'button',
    { className: 'menu-item', role: 'menuitem', disabled: off === true, tabIndex: -1 },
    element('span', {}, label),
    detail && element('small', {}, detail),
  )
}
