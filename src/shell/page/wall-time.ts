/** The clocks of documents drift apart, and only their ages can be compared. In milliseconds since 1970. */
export function wallTimeOf({ timeStamp }: Event): number {
  for (;;) {
    const before = performance.now()
    const now = Date.now()
    // A busy computer may have paused between the two clocks.
    if (performance.now() - before < 1) return now - (before - timeStamp)
  }
}
