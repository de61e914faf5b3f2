import { shallow } from 'zustand/vanilla/shallow'
import { asOne } from '../../../../domain/as-one'
import { isMissingPathError } from '../../../../domain/service/service-failures'
import { subscribeServiceEvent } from '../../../model/events/service-events'
import { whenOutdated } from '../../../model/events/when-outdated'
import { explorer } from './explorer-store'
import { refreshExplorer, reloadListing, shownFolders } from './listings'

const RETRY_MS = 5000
/** A listing travels on the road of the keys. A huge folder that keeps changing must not take all of it. */
const REST_MS_PER_ENTRY = 0.1
const FEW_ENTRIES = 1000

interface Watch {
  hasFailed: boolean
  isGone: boolean
  /** "outdated" when the folder has changed again while it is being read. */
  listing: 'current' | 'reading' | 'outdated'
}

/** Keeps the shown folders as they are on the disk, over one connection. */
export function watchShownFolders(): () => void {
  const watches = new Map<string, Watch>()

  /** One read at a time. Were each change to start one, a busy folder's would overtake each other for ever. */
  const reload = async (folder: string) => {
    const watch = watches.get(folder)
    if (!watch) return
    const isReading = watch.listing !== 'current'
    watch.listing = 'outdated'
    if (isReading) return
    while (watch.listing === 'outdated' && watches.get(folder) === watch) {
      watch.listing = 'reading'
      const isGone = await reloadListing(folder).then(() => false, isMissingPathError)
      // The user has not asked for this, so only a refresh tells what is wrong. But what is gone would seem to be empty.
      if (isGone !== watch.isGone && folder === explorer.getState().location.path) void refreshExplorer()
      watch.isGone = isGone
      await restAfterListing(folder)
    }
    watch.listing = 'current'
  }
  const begin = async (folder: string) => {
    const watch: Watch = { hasFailed: false, isGone: false, listing: 'current' }
    watches.set(folder, watch)
    await quilfen.watchDirectory(folder).catch(() => {
      watch.hasFailed = true
    })
    // What is held is from before the watch.
    await reload(folder)
  }
  const watchOnly = (folders: readonly string[]) => {
    for (const folder of watches.keys()) {
      if (folders.includes(folder)) continue
      watches.delete(folder)
      // A connection that ends takes its watches with it.
      quilfen.unwatchDirectory(folder).catch(() => {})
    }
    for (const folder of folders) if (!watches.has(folder)) void begin(folder)
  }

  const retry = setInterval(() => {
    for (const [folder, { hasFailed }] of [...watches]) if (hasFailed && !document.hidden) void begin(folder)
  }, RETRY_MS)
  const stop = asOne(
    explorer.subscribe(shownFolders, watchOnly, { equalityFn: shallow, fireImmediately: true }),
    subscribeServiceEvent(event => event.kind === 'directoryChanged' && void reload(event.path)),
    whenOutdated(refreshExplorer),
  )
  return () => {
    clearInterval(retry)
    stop()
    watchOnly([])
  }
}

async function restAfterListing(folder: string): Promise<void> {
  const count = explorer.getState().listings.get(folder)?.entries.length ?? 0
  if (count > FEW_ENTRIES) await new Promise(rested => setTimeout(rested, count * REST_MS_PER_ENTRY))
}
