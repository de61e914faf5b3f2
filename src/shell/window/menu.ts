/*
 * Turns a tree of menu items into plain entries for a page to draw, and carries out the item that
 * comes back by number or by stroke. Drawing fills one flat list, in which both ways of acting
 * look items up, so a number holds only for the menu that gave it. An item's own function runs
 * directly; a named action goes to the window.
 */
import { strokeLabel } from '../../domain/shortcuts/stroke-label'
import type { EditAction, Item, WindowAction } from '../menu-item'
import type { MenuEntry } from '../page/menu-entry'
import { type ApplicationWindow, openWindows } from './application-window'

/** A menu as the page draws it. There its items have numbers, those of a flat menu their indexes. */
export class DrawnMenu {
  readonly entries: MenuEntry[]
  readonly #items: Item[] = []

  constructor(
    items: Item[],
    private readonly language: string,
  ) {
    this.entries = items.map(item => this.#draw(item))
  }

  /** The strokes of the items, in lower case. */
  get strokes(): string[] {
    return this.#items.flatMap(strokesOf)
  }

  act(id: number, window: ApplicationWindow): void {
    const item = this.#items[id]
    const does = item === 'line' ? undefined : item?.does
    if (typeof does === 'function') does()
    else if (does) actOnWindow(does, window)
  }

  /**
   * The first item with the stroke wins. Without one the index is -1, which finds no item, and
   * nothing happens.
   */
  actOnStroke(stroke: string, window: ApplicationWindow): void {
    this.act(
      this.#items.findIndex(item => strokesOf(item).includes(stroke)),
      window,
    )
  }

  /**
   * An item takes its number before its inner items do, and a line takes one too: A with B inside,
   * a line and C become 0, 1, 2 and 3.
   */
  #draw(item: Item): MenuEntry {
    const id = this.#items.push(item) - 1
    if (item === 'line') return 'line'
    const { label, detail, stroke, off, items } = item
    const keys =
      stroke && strokeLabel(stroke, { isMac: process.platform === 'darwin', language: this.language })
    return { id, label, detail: detail ?? keys, off, items: items?.map(inner => this.#draw(inner)) }
  }
}

function strokesOf(item: Item): string[] {
  if (item === 'line' || !item.stroke || item.off) return []
  const lower = item.stroke.toLowerCase()
  // The key that has the plus sign on an English keyboard does without Shift.
  return lower.endsWith('++') ? [lower, lower.replace(/\+$/, '=')] : [lower]
}

function actOnWindow(action: EditAction | WindowAction, window: ApplicationWindow): void {
  switch (action) {
    case 'toggleFullScreen':
      window.setFullScreen(!window.state.fullScreen)
      break
    case 'minimize':
      window.minimize()
      break
    case 'zoom':
      window.toggleMaximized()
      break
    case 'bringAllToFront':
      for (const other of openWindows) if (other !== window) other.raise()
      // Raised last, to end up above the others.
      window.raise()
      break
    default:
      window.edit(action)
  }
}
