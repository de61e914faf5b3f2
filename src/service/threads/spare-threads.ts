import type { Calls } from './answer-calls'
import { Thread } from './thread'

const KEPT_MS = 10_000

/** A thread for each piece of work. One is kept for a while, since starting it takes longer than most work. */
export class SpareThreads<Offered extends Calls> {
  private spare: Thread<Offered> | undefined
  private timer: NodeJS.Timeout | undefined

  constructor(private readonly source: string) {}

  async use<Result>(work: (thread: Thread<Offered>) => Promise<Result>): Promise<Result> {
    const thread = this.spare ?? new Thread<Offered>(this.source)
    this.spare = undefined
    try {
      return await work(thread)
    } finally {
      this.endSpare()
      this.spare = thread
      this.timer = setTimeout(() => this.endSpare(), KEPT_MS).unref()
    }
  }

  private endSpare(): void {
    clearTimeout(this.timer)
    this.spare?.end()
    this.spare = undefined
  }
}
