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
