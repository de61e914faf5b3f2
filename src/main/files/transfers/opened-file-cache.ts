import { createHash } from 'node:crypto'
import { readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { CacheEntry, type OnRescued } from './cache-entry'

const OPENED_FILE_CACHE_TTL_MS = 24 * 60 * 60 * 1000
/** Each is as large as a page may copy by itself. A machine can have one after another shown, until the disk is full. */
const MOST_UNASKED_COPIES = 20

/** Copies of remote files for the programs of this computer, in one folder for each machine and path. */
export class OpenedFileCache {
  /** The last work that waits or runs in each folder. */
  private readonly turns = new Map<string, Promise<unknown>>()
  /** The folders of copies that a user has asked for, perhaps to edit them in another program. */
  private readonly askedFor = new Set<string>()
  /** Those of all others, the oldest first. */
  private readonly unasked = new Set<string>()

  constructor(private readonly root: string) {}

  /** Nothing else changes or removes the entry until the work has ended. */
  use<Result>(key: string, path: string, work: (entry: CacheEntry) => Promise<Result>): Promise<Result> {
    return this.inTurn(folderOf(key, path), work)
  }

  noteAskedFor(key: string, path: string): void {
    this.askedFor.add(folderOf(key, path))
  }

  /** A page has made the copy by itself. The oldest of these go, unless a page is playing them. */
  async noteUnasked(key: string, path: string, onRescued: OnRescued): Promise<void> {
    const folder = folderOf(key, path)
    this.unasked.delete(folder)
    this.unasked.add(folder)
    const spare = [...this.unasked].slice(0, -MOST_UNASKED_COPIES)
    for (const old of spare) this.unasked.delete(old)
    const isSpare = (name: string) => spare.includes(name) && !this.askedFor.has(name)
    if (!spare.some(isSpare)) return
    await this.withIdleEntries(async (entry, name) => {
      if (isSpare(name) && !(await entry.isStreamed())) await entry.remove(onRescued)
    })
  }

  /** Never fails: what cannot be removed is tried again the next time. What a page is playing stays. */
  async prune(nowMs: number, onRescued: OnRescued): Promise<void> {
    await this.withIdleEntries(async entry => {
      const isOld = (await entry.changedAtMs()) <= nowMs - OPENED_FILE_CACHE_TTL_MS
      if (isOld && !(await entry.isStreamed())) await entry.remove(onRescued)
    })
  }

  /** Only files that are being opened just now stay. */
  async clear(onRescued: OnRescued): Promise<void> {
    const outcomes = await this.withIdleEntries(entry => entry.remove(onRescued))
    for (const outcome of outcomes) if (outcome.status === 'rejected') throw outcome.reason
  }

  private async withIdleEntries(work: (entry: CacheEntry, name: string) => Promise<void>) {
    const found = await readdir(this.root, { withFileTypes: true }).catch(() => [])
    const idle = found.filter(folder => folder.isDirectory() && !this.turns.has(folder.name))
    return Promise.allSettled(idle.map(({ name }) => this.inTurn(name, entry => work(entry, name))))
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

function folderOf(key: string, path: string): string {
  return createHash('sha256').update(`${key}\0${path}`).digest('hex')
}
