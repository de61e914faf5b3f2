/** What takes less passes at once. Pictures of terminals take a millisecond or two. */
const SHORTEST_COUNTED_MS = 5
/** A large folder now and then has nobody wait. */
const SHORTEST_SPENT_MS = 50
const FREE_MS = 2000
const SHARE = 0.2

/**
 * One machine's part of the time in which the core serves all windows. Whoever sends one message after another that take
 * long to read would hold up the terminals of all other machines.
 */
export class TimeShare {
  private spentMs = 0
  private countedAt = performance.now()

  /**
   * Takes note of what a piece of its news has cost, and gives how long the next one has to wait. With 0 it only lets the
   * others pass. Other programs that keep the processor busy do not count.
   */
  spend({ user, system }: NodeJS.CpuUsage): number | undefined {
    const tookMs = (user + system) / 1000
    if (tookMs < SHORTEST_COUNTED_MS) return undefined
    if (tookMs < SHORTEST_SPENT_MS) return 0
    const now = performance.now()
    this.spentMs = Math.max(0, this.spentMs - (now - this.countedAt) * SHARE) + tookMs
    this.countedAt = now
    return Math.max(0, this.spentMs - FREE_MS) / SHARE
  }
}
