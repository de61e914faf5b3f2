/*
 * Keeps track of the pointer, shows a menu there when the core asks for one, and answers with the
 * chosen number, or null when it is closed without a choice.
 */
import { answerCore } from '../core-connection'
import type { MenuEntry } from '../menu-entry'
import { setup } from '../setup'
import { frontRoot } from './front-root'
import { createMenu } from './menu'
import { serveOpenMenu } from './open-menu'

const pointer = { x: 0, y: 0 }

/** Opens menus at the pointer, and answers with the number of the chosen item. */
export function answerPopUps(): void {
  for (const type of ['pointermove', 'pointerdown'] as const) {
    addEventListener(type, event => Object.assign(pointer, { x: event.clientX, y: event.clientY }), true)
  }
  answerCore('shell:pop-up', popUp)
}

async function popUp(entries: MenuEntry[]): Promise<number | null> {
  const front = await frontRoot
  return new Promise(resolve => {
    // Runs only on a later event, when `menu` and `stopServing` have their values.
    const finish = async (id: number | null) => {
      menu.list.remove()
      await stopServing()
      resolve(id)
    }
    const menu = createMenu(entries, finish)
    menu.list.classList.add('is-at-pointer')
    front.append(menu.list)
    // The list must be in the tree by now, or it would have no size to measure.
    placeAtPointer(menu.list)
    const stopServing = serveOpenMenu(front, menu.takeKey, () => finish(null))
  })
}

/** Lengths in styles are scaled, positions in the window are not. */
function placeAtPointer(list: HTMLElement): void {
  const { width, height } = list.getBoundingClientRect()
  const left = Math.min(pointer.x, innerWidth - width)
  // Opens upwards if there is no room below: in a window 800 high, a menu of 300 at 600 begins at
  // 300.
  const top = pointer.y + height > innerHeight ? pointer.y - height : pointer.y
  list.style.left = `${left / setup.scale}px`
  list.style.top = `${Math.max(0, top) / setup.scale}px`
}
