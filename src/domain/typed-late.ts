/**
 * The event by which a place in the page hears of keys that were held back until its user had turned elsewhere. It has
 * them as events of their own, and may have left the page.
 */
export const TYPED_LATE = 'typed-late'
