/** As the protocol counts them. */
export function modifierBits({
  altKey,
  ctrlKey,
  metaKey,
  shiftKey,
}: Pick<KeyboardEvent, 'altKey' | 'ctrlKey' | 'metaKey' | 'shiftKey'>): number {
  return [altKey, ctrlKey, metaKey, shiftKey].reduce((sum, held, bit) => sum + (held ? 1 << bit : 0), 0)
}
