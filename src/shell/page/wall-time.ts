/**
 * An agent's keys come from so far in the future, by which documents know them. Chromium ends a page that changes its
 * address at a key older than its document.
 */
export const AGENTS_LEAD_MS = 60_000

export function isFromAgent({ timeStamp }: Event): boolean {
  return timeStamp > performance.now()
}

/** The clocks of documents drift apart, and only their ages can be compared. In milliseconds since 1970. */
export function wallTimeOf({ timeStamp }: Event): number {
  for (;;) {
    const before = performance.now()
    const now = Date.now()
    // A busy computer may have paused between the two clocks.
    if (performance.now() - before >= 1) continue
    // A key that was held back, and has been typed again, has no time.
    return timeStamp && now - (before - timeStamp)
  }
}
