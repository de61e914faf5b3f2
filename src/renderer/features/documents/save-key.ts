import { isControlStroke } from '../../kit/keys/pressed-strokes'

/** A document that can be saved takes this key before the commands of the window do. */
export function isDocumentSaveShortcut(press: KeyboardEvent): boolean {
  return (
    isControlStroke(press, 'Meta+S') &&
    press.target instanceof Element &&
    press.target.closest('[data-document-save-shortcut]') !== null
  )
}
