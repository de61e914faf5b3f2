import { IS_MAC } from '../../kit/keys/is-mac'
import { isStroke } from '../../kit/keys/pressed-strokes'

/** A document that can be saved takes this key before the commands of the window do. */
export function isDocumentSaveShortcut(press: KeyboardEvent): boolean {
  const isSaveKey = isStroke(press, 'Meta+S') || (!IS_MAC && isStroke(press, 'Ctrl+S'))
  return (
    isSaveKey && press.target instanceof Element && !!press.target.closest('[data-document-save-shortcut]')
  )
}
