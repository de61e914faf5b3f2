/** Why a machine's sign-ins cannot continue on other computers. */
export type ContinuationUnavailable =
  | { kind: 'no-keychain' }
  | { kind: 'keychain-unavailable' | 'keychain-store-failed'; detail: string }
  | { kind: 'other'; message: string }

/** Services say it in these English words, which are never shown. */
export const NO_KEYCHAIN = 'This machine has no supported keychain'
/**
 * Compared as beginnings and with case, so a reason may go on after these words and still counts.
 */
const NO_KEYCHAIN_REASONS = [NO_KEYCHAIN, 'no keychain']
const KEYCHAIN_UNAVAILABLE_PREFIX =
  'The Keychain is unavailable, so sign-ins cannot continue on other computers: '
const KEYCHAIN_STORE_FAILED_PREFIX = 'The Keychain could not store the browser sign-in key: '

/**
 * Writes the very prefix that `classifyContinuationUnavailable` cuts off again: a reason made from
 * `locked` is read back with `locked` as its detail. Other words here would no longer match
 * reasons made with the old ones.
 */
export function keychainUnavailable(detail: string): string {
  return KEYCHAIN_UNAVAILABLE_PREFIX + detail
}

export function classifyContinuationUnavailable(reason: string): ContinuationUnavailable {
  if (NO_KEYCHAIN_REASONS.some(words => reason.startsWith(words))) return { kind: 'no-keychain' }
  if (reason.startsWith(KEYCHAIN_UNAVAILABLE_PREFIX)) {
    return { kind: 'keychain-unavailable', detail: reason.slice(KEYCHAIN_UNAVAILABLE_PREFIX.length) }
  }
  if (reason.startsWith(KEYCHAIN_STORE_FAILED_PREFIX)) {
    return { kind: 'keychain-store-failed', detail: reason.slice(KEYCHAIN_STORE_FAILED_PREFIX.length) }
  }
  // Unknown words are kept whole, and so is an empty reason.
  return { kind: 'other', message: reason }
}
