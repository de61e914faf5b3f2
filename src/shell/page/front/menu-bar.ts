import type { Off } from '../../subscription'
import { tellCore } from '../core-connection'
import type { MenuEntry } from '../menu-entry'
import { element } from './element'
import { createMenu, type Menu } from './menu'
import { serveOpenMenu } from './open-menu'

/** The row of menu titles, with at most one menu open below them. */
export class MenuBar {
  readonly row = element('div', { className: 'menu-bar', role: 'menubar' })
  readonly #front: ShadowRoot
  #titles: { title: HTMLElement; entries: MenuEntry[] }[] = []
  #open: { index: number; menu: Menu } | undefined
  #stopServing: Off = () => {}

  constructor(front: ShadowRoot) {
    this.#front = front
  }

  draw(menus: MenuEntry[]): void {
    this.#close()
    this.#titles = menus
      .filter(menu => menu !== 'line')
      .map(({ label, items = [] }, index) => ({ title: this.#title(label, index), entries: items }))
    this.row.replaceChildren(...this.#titles.map(({ title }) => title))
  }

  #title(label: string, index: number): HTMLElement {
    const button = element('button', { role: 'menuitem', tabIndex: -1 }, label)
    button.onmousedown = event => {
      // Otherwise the title would take the focus from what the menu acts on.
      event.preventDefault()
      if (this.#open?.index === index) this.#close()
      else this.#show(index)
    }
    button.onpointerenter = () => {
      if (this.#open && this.#open.index !== index) this.#show(index)
    }
    return element('div', { className: 'menu-title' }, button)
  }

  #show(index: number): void {
    const { title, entries } = this.#titles[index]!
    this.#hide()
    const menu = createMenu(entries, id => {
      this.#close()
      tellCore('shell:menu-item', id)
    })
    title.classList.add('is-open')
    title.append(menu.list)
    if (!this.#open) {
      this.#stopServing = serveOpenMenu(
        this.#front,
        key => this.#takeKey(key),
        () => this.#close(),
      )
    }
    this.#open = { index, menu }
  }

  #takeKey(key: string): void {
    if (!this.#open) return
    const last = this.#titles.length - 1
    const { index, menu } = this.#open
    if (key === 'ArrowLeft') this.#show(index === 0 ? last : index - 1)
    else if (key === 'ArrowRight') this.#show(index === last ? 0 : index + 1)
    else menu.takeKey(key)
  }

  #close(): void {
    this.#hide()
    this.#open = undefined
    this.#stopServing()
    this.#stopServing = () => {}
  }

  #hide(): void {
    if (!this.#open) return
    this.#open.menu.list.remove()
    this.#titles[this.#open.index]!.title.classList.remove('is-open')
  }
}
