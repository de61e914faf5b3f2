import type { Off } from '../../subscription'
import { element } from './element'
import { takeKeyboard } from './keyboard'

/**
 * Gives the window to an open menu: every key of the page goes to it, and a press elsewhere, Escape or leaving
 * the window calls `close`. The focus stays where it was, because there the menu's editing commands act. A frame
 * that has it would forget its field otherwise, and keeps its keys.
 */
export function serveOpenMenu(front: ShadowRoot, takeKey: (key: string) => void, close: () => void): Off {
  const backdrop = element('div', { className: 'menu-backdrop' })
  backdrop.onmousedown = event => {
    event.preventDefault()
    close()
  }
  front.append(backdrop)
  addEventListener('blur', close)
  const releaseKeyboard = takeKeyboard(event => {
    event.preventDefault()
    if (event.key === 'Escape') close()
    else takeKey(event.key)
  })
  return () => {
    backdrop.remove()
    removeEventListener('blur', close)
    releaseKeyboard()
  }
}
