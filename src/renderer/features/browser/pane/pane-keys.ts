import { isLayerOpen } from '../../../kit/dialogs/layers'
import { isInside } from '../../../kit/keys/is-inside'
import { isControlStroke, isStroke } from '../../../kit/keys/pressed-strokes'
import { selectAddress, type TabPage } from './tab-page'

/**
 * Takes the keys of a browser while its pane is in front and the window's own page has the keyboard. What is pressed in
 * the site comes from the core.
 */
export function followPaneKeys(id: string, page: TabPage): () => void {
  const follow = (press: KeyboardEvent) => {
    if (press.defaultPrevented || press.isComposing || isLayerOpen()) return
    const act = actionOf(press, id, page)
    if (!act) return
    press.preventDefault()
    act()
  }
  addEventListener('keydown', follow, true)
  return () => removeEventListener('keydown', follow, true)
}

function actionOf(press: KeyboardEvent, id: string, page: TabPage): (() => unknown) | undefined {
  const { key } = press
  const isPressed = (letter: string) => isControlStroke(press, `Meta+${letter}`)
  const isForTools = ['F12', 'Meta+Alt+I', 'Ctrl+Shift+I'].some(stroke => isStroke(press, stroke))
  if (isForTools) return () => page.toggleTools().catch(() => {})
  if (key === 'Escape' && page.status.getState().isFinding && !isInside(press, '.browser-find input')) {
    return () => page.closeFind()
  }
  if (isInside(press, '.file-explorer, [data-explorer-overlay]')) return undefined
  if (isPressed('R') || isStroke(press, 'F5')) return () => page.reload(false)
  if (isPressed('Shift+R') || isStroke(press, 'Ctrl+F5')) return () => page.reload(true)
  if (isPressed('F')) return () => page.openFind()
  if (isPressed('L')) return () => selectAddress(id)
  return undefined
}
