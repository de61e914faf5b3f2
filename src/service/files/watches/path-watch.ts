import { type FSWatcher, watch } from 'node:fs'
import { lstat, realpath, stat } from 'node:fs/promises'
import { basename, dirname } from 'node:path'
import { readsAlike } from '../../../domain/comparable-text'
import { askDisk } from '../../../infrastructure/ask-disk'
import { readRevision, revisionOf } from '../revision'

const GATHER_MS = 100
/** The system tells nothing about network drives, about a folder further up that moves, or when it is out of watches. */
const UNASKED_LOOK_MS = 2000

export type Watched = 'file' | 'folder'

/** A folder of which the system tells: all its entries, or the one with this name. */
interface Lookout {
  folder: string
  identity: string
  name?: string
}

/**
 * Follows a path, not what it leads to at first: editors and Git replace files and whole folders. The system's signs
 * only say when to look.
 */
export class PathWatch {
  readonly started: Promise<void>

  private watchers: FSWatcher[] = []
  private postedAt = ''
  private toldRevision: string | undefined
  private seenRevision: string | undefined
  private hasSign = false
  private haveEntriesChanged = false
  /** Undefined during a look. */
  private timer: NodeJS.Timeout | undefined
  private isEnded = false

  /** `tell` gets the empty revision when the path leads nowhere. */
  constructor(
    private readonly path: string,
    private readonly watched: Watched,
    private readonly tell: (revision: string) => void,
  ) {
    this.started = this.look()
  }

  end(): void {
    this.isEnded = true
    clearTimeout(this.timer)
    for (const watcher of this.watchers) watcher.close()
  }

  private async look(): Promise<void> {
    const { haveEntriesChanged } = this
    this.timer = undefined
    this.hasSign = false
    this.haveEntriesChanged = false
    const revision = await askDisk(this.path, async () => {
      this.post(await lookoutsFor(this.path, this.watched))
      return readRevision(this.path)
      // What cannot be looked at for now has not been deleted.
    }).catch(() => this.toldRevision ?? '')
    if (this.isEnded) return

    this.toldRevision ??= revision
    // A file is missing for a moment while vim saves it or Git checks it out.
    if (revision === '' && this.seenRevision) this.hasSign = true
    else if (revision !== this.toldRevision || haveEntriesChanged) {
      this.toldRevision = revision
      this.tell(revision)
    }
    this.seenRevision = revision
    this.lookLater()
  }

  private lookLater(): void {
    clearTimeout(this.timer)
    // All unasked looks come at the same moments: they wake the service once, and share what they ask of the disk.
    this.timer = this.hasSign
      ? setTimeout(() => void this.look(), GATHER_MS)
      : setTimeout(() => void this.lookUnasked(), UNASKED_LOOK_MS - (performance.now() % UNASKED_LOOK_MS))
  }

  /** Asks the disk once when nothing has changed. A link never passes for what it leads to. */
  private async lookUnasked(): Promise<void> {
    this.timer = undefined
    const found = await askDisk(dirname(this.path), () => lstat(this.path, { bigint: true })).catch(
      () => undefined,
    )
    if (this.isEnded) return
    if (found && revisionOf(found) === this.toldRevision) this.lookLater()
    else await this.look()
  }

  private noteSign(): void {
    if (this.hasSign) return
    this.hasSign = true
    if (this.timer) this.lookLater()
  }

  private post(lookouts: Lookout[]): void {
    const places = JSON.stringify(lookouts)
    if (this.isEnded || places === this.postedAt) return
    const earlier = this.watchers
    this.postedAt = places
    this.watchers = lookouts.flatMap(lookout => this.listen(lookout) ?? [])
    for (const watcher of earlier) watcher.close()
    // More of the way may have come into being since the lookouts were chosen.
    this.noteSign()
  }

  private listen({ folder, name }: Lookout): FSWatcher | undefined {
    try {
      const watcher = watch(folder, (_, changed) => {
        // The folder itself may be gone, and its successor can have the same inode.
        const isFolderItself = changed === null || changed === basename(folder)
        if (isFolderItself) this.postedAt = ''
        if (name === undefined) this.haveEntriesChanged = true
        if (isFolderItself || name === undefined || readsAlike(changed, name)) this.noteSign()
      })
      return watcher.on('error', () => watcher.close())
    } catch {
      // The unasked looks remain.
      return undefined
    }
  }
}

async function lookoutsFor(path: string, watched: Watched): Promise<Lookout[]> {
  if (watched === 'folder') return [await nearestLookout(path)]
  const resolved = await realpath(path).catch(() => path)
  return Promise.all(
    [...new Set([path, resolved])].map(file => nearestLookout(dirname(file), basename(file))),
  )
}

/** A folder that is missing is waited for in the nearest one around it. */
async function nearestLookout(folder: string, name?: string): Promise<Lookout> {
  const found = await stat(folder).catch(() => undefined)
  if (found?.isDirectory() || folder === '/') return { folder, identity: `${found?.dev} ${found?.ino}`, name }
  return nearestLookout(dirname(folder), basename(folder))
}
