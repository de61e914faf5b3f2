import type { KeyboardEvent } from 'react'

/** The key handler of small forms. Escape that ends a text composition belongs to the input method. */
export function closeOnEscape(event: KeyboardEvent, close: () => void): void {
  if (event.key !== 'Escape' || event.nativeEvent.isComposing) return
  event.preventDefault()
  event.stopPropagation()
  close()
}
