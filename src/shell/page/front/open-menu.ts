import { takeFromSite } from '../sites/users-keyboard'
import { element } from './element'
import { takeKeyboard } from './keyboard'
import { spoken } from './spoken'

/**
 * Gives the window to an open menu: every key of the page goes to it, and a press elsewhere, Escape or leaving
 * the window calls `close`. The focus stays where it was, because there the menu's editing commands act. A frame
 * that has it would forget its field otherwise, and keeps its keys. A site loses it by the press on the menu, and has
 * it again when the answer, which ends all this, settles.
 */
export function serveOpenMenu(
  front: ShadowRoot,
  takeKey: (key: string) => void,
  close: () => void,
): () => Promise<void> {
  const backdrop = element('div', { className: 'menu-backdrop', tabIndex: -1 })
  backdrop.onmousedown = event => {
    event.preventDefault()
    close()
  }
  front.append(backdrop)
  const returnToSite = takeFromSite(backdrop)
  addEventListener('blur', close)
  const releaseKeyboard = takeKeyboard(event => {
    event.preventDefault()
    if (event.key === 'Escape') close()
    else takeKey(event.key)
  })
  return () => {
    spoken.textContent = ''
    backdrop.remove()
    removeEventListener('blur', close)
    releaseKeyboard()
    return returnToSite()
  }
}
