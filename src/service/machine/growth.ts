import { setTimeout as sleep } from 'node:timers/promises'

/** A closer reading says more about chance than about the load. */
const SHORTEST_SPAN_MS = 1000
/** What has grown since an older reading is no longer the present load. */
const LONGEST_SPAN_MS = 15_000
const FIRST_SPAN_MS = 250

export interface Reading<Counters> {
  counters: Counters
  atMs: number
}

/** Reads counters that only grow, and says what they were a short while before. Between two questions it does nothing. */
export class Growth<Counters> {
  private latest: [before: Reading<Counters>, now: Reading<Counters>] | undefined

  constructor(private readonly read: () => Counters | Promise<Counters>) {}

  async lately(): Promise<[before: Reading<Counters>, now: Reading<Counters>]> {
    const known = this.latest?.[1]
    const ageMs = known ? performance.now() - known.atMs : Number.POSITIVE_INFINITY
    if (ageMs < SHORTEST_SPAN_MS) return this.latest!
    const before = known && ageMs < LONGEST_SPAN_MS ? known : await this.firstReading()
    this.latest = [before, await this.reading()]
    return this.latest
  }

  private async firstReading(): Promise<Reading<Counters>> {
    const first = await this.reading()
    await sleep(FIRST_SPAN_MS)
    return first
  }

  private async reading(): Promise<Reading<Counters>> {
    return { counters: await this.read(), atMs: performance.now() }
  }
}
