import { createHash } from 'node:crypto'
import { readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { CacheEntry, type OnRescued } from './cache-entry'

const OPENED_FILE_CACHE_TTL_MS = 24 * 60 * 60 * 1000

/** Copies of remote files for the programs of this computer, in one folder for each machine and path. */
export class OpenedFileCache {
  /** The last work that waits or runs in each folder. */
  private readonly turns = new Map<string, Promise<unknown>>()

  constructor(private readonly root: string) {}

  /** Nothing else changes or removes the entry until the work has ended. */
  use<Result>(key: string, path: string, work: (entry: CacheEntry) => Promise<Result>): Promise<Result> {
    return this.inTurn(createHash('sha256').update(`${key}\0${path}`).digest('hex'), work)
  }

  /** Never fails: what cannot be removed is tried again the next time. What a page is playing stays. */
  async prune(nowMs: number, onRescued: OnRescued): Promise<void> {
    await this.withIdleEntries(async entry => {
      const isOld = (await entry.changedAtMs()) <= nowMs - OPENED_FILE_CACHE_TTL_MS
      if (isOld && !(await entry.isStreamed())) await entry.remove(onRescued)
    })
  }

  /** Gives the rescued copies, since no window is there yet to hear of them. */
  async pruneAtStart(): Promise<string[]> {
    const rescued: string[] = []
    await this.prune(Date.now(), path => rescued.push(path))
    return rescued
  }

  /** Only files that are being opened just now stay. */
  async clear(onRescued: OnRescued): Promise<void> {
    const outcomes = await this.withIdleEntries(entry => entry.remove(onRescued))
    for (const outcome of outcomes) if (outcome.status === 'rejected') throw outcome.reason
  }

  private async withIdleEntries(work: (entry: CacheEntry) => Promise<void>) {
    const found = await readdir(this.root, { withFileTypes: true }).catch(() => [])
    const idle = found.filter(folder => folder.isDirectory() && !this.turns.has(folder.name))
    return Promise.allSettled(idle.map(({ name }) => this.inTurn(name, work)))
  }

  private async inTurn<Result>(name: string, work: (entry: CacheEntry) => Promise<Result>): Promise<Result> {
    const begin = () => work(new CacheEntry(join(this.root, name)))
    const turn = (this.turns.get(name) ?? Promise.resolve()).then(begin, begin)
    this.turns.set(name, turn)
    try {
      return await turn
    } finally {
      if (this.turns.get(name) === turn) this.turns.delete(name)
    }
  }
}
