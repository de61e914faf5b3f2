import { eventStroke } from '../../../domain/shortcuts/command-stroke'
import { IS_MAC } from '../../kit/keys/is-mac'

/** A document that can be saved takes this key before the commands of the window do. */
export function isDocumentSaveShortcut(press: KeyboardEvent): boolean {
  const stroke = eventStroke(press)
  const isSaveKey = stroke === 'Meta+S' || (!IS_MAC && stroke === 'Ctrl+S')
  return (
    isSaveKey && press.target instanceof Element && !!press.target.closest('[data-document-save-shortcut]')
  )
}
