/*
 * Draws a row of title buttons and opens a list below one of them: by a press, by a key, or by
 * moving the pointer along the row while a list is open. Keys come from the focused title's own
 * handler while nothing is open, and through `serveOpenMenu` once something is. Going on to
 * another title swaps the list and keeps that one service running. Closing ends it, and a chosen
 * item is sent to the core only after that has settled.
 */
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
  /**
   * Ends what `serveOpenMenu` has begun. It does nothing while no menu is open, so `#close` may be
   * called at any time.
   */
  #stopServing = async () => {}

  constructor(front: ShadowRoot) {
    this.#front = front
  }

  draw(menus: MenuEntry[]): void {
    this.#close()
    // Lines go before the titles are numbered, so that an index is the title's place in `#titles`.
    this.#titles = menus
      .filter(menu => menu !== 'line')
      .map(({ label, items = [] }, index) => ({ title: this.#title(label, index), entries: items }))
    this.row.replaceChildren(...this.#titles.map(({ title }) => title))
  }

  #title(label: string, index: number): HTMLElement {
    // One stop for Tab; the arrow keys reach the other titles.
    const tabIndex = index === 0 ? 0 : -1
    const button = element('button', { role: 'menuitem', ariaHasPopup: 'menu', tabIndex }, label)
    button.onkeydown = event => this.#followKey(event, index)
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
    const menu = createMenu(entries, async id => {
      // A site that lost the keyboard to the menu has it back before the command is sent.
      await this.#close()
      tellCore('shell:menu-item', id)
    })
    menu.list.ariaLabel = title.textContent
    title.classList.add('is-open')
    title.append(menu.list)
    // A service that runs already is kept: a second would add a backdrop that nothing removes.
    if (!this.#open) {
      this.#stopServing = serveOpenMenu(
        this.#front,
        key => this.#takeKey(key),
        () => this.#close(),
      )
    }
    this.#open = { index, menu }
  }

  /** What a title does with a key while no menu is open. */
  #followKey(event: KeyboardEvent, index: number): void {
    const neighbour = this.#neighbour(index, event.key)
    if (neighbour !== undefined) {
      this.#focus(neighbour)
    } else if (event.key === 'Enter' || event.key === ' ' || event.key === 'ArrowDown') {
      this.#show(index)
      this.#takeKey('ArrowDown')
    } else {
      return
    }
    event.preventDefault()
  }

  #takeKey(key: string): void {
    if (!this.#open) return
    const { index, menu } = this.#open
    const neighbour = this.#neighbour(index, key)
    if (neighbour === undefined) {
      menu.takeKey(key)
      return
    }
    this.#show(neighbour)
    // The focus moves along only if a title has it; after a press it is still elsewhere.
    if (this.row.contains(this.#front.activeElement)) this.#focus(neighbour)
  }

  /** Moves the one stop for Tab along. */
  #focus(index: number): void {
    for (const button of this.row.querySelectorAll<HTMLElement>('.menu-title > button')) button.tabIndex = -1
    const button = this.#titles[index]!.title.querySelector('button')!
    button.tabIndex = 0
    button.focus()
  }

  /** The place of the title that an arrow key leads to. */
  #neighbour(index: number, key: string): number | undefined {
    const { length } = this.#titles
    // Adding the length avoids a negative remainder: of 5 titles, 0 leads to (0 + 5 - 1) % 5 = 4.
    if (key === 'ArrowLeft') return (index + length - 1) % length
    if (key === 'ArrowRight') return (index + 1) % length
    return undefined
  }

  async #close(): Promise<void> {
    this.#hide()
    this.#open = undefined
    const stopServing = this.#stopServing
    // Replaced before the wait, so that a second close meanwhile ends nothing twice.
    this.#stopServing = async () => {}
    await stopServing()
  }

  /**
   * Leaves `#open` set, by which `#show` knows that the service is running.
   */
  #hide(): void {
    if (!this.#open) return
    this.#open.menu.list.remove()
    this.#titles[this.#open.index]!.title.classList.remove('is-open')
  }
}
