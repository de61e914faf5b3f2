/**
 * The keys that the shell sends to a site come from so far in the future, by which documents know them. Chromium ends a
 * page that changes its address at a key older than its document.
 */
export const SENT_AHEAD_MS = 60_000

export function isSentToSite({ timeStamp }: Event): boolean {
  return timeStamp > performance.now() + 1000
}

/** The user's own that were held back come from twice as far ahead. In the window's own page, they are as old as can be. */
export function isTypedAgain({ timeStamp }: Event): boolean {
  return timeStamp === 0 || timeStamp > performance.now() + 1.5 * SENT_AHEAD_MS
}

/**
 * The clocks of documents drift apart, and only their ages can be compared. In milliseconds since 1970; 0 for a key that
 * was held back from a site, and has been typed again.
 */
export function wallTimeOf(event: Event): number {
  if (isSentToSite(event)) return 0
  for (;;) {
    const before = performance.now()
    const now = Date.now()
    // A busy computer may have paused between the two clocks.
    if (performance.now() - before < 1) return now - (before - event.timeStamp)
  }
}
