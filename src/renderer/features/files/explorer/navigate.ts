/*
 * Moves the explorer from folder to folder and keeps its history in step with the files. Going to
 * a path, or a step back or forward, ends in `navigate`, which reads the folder first and then
 * changes location, visits and listings in one update. After file operations, the location and the
 * visits are rewritten by the same function, and a navigation follows only if the current folder's
 * own path has changed.
 */
import { mapVisits, visitFolder } from '../../../../domain/files/explorer-visits'
import { type FileOperationResult, pathAfterOperations } from '../../../../domain/files/file-operations'
import {
  type ExplorerLocation,
  entryBeside,
  locationAfterOperations,
} from '../../../../domain/files/file-tree'
import { selectTreePath } from '../../../../domain/files/tree-selection'
import { explorerRows } from './explorer-rows'
import { changeLocation, type ExplorerState, explorer, stillHere } from './explorer-store'
import { dropRemovedEntries, loadListing, loadShownFolders, showInBanner } from './listings'

/** Makes a folder the location, as it was when it was last left. The empty path is the home folder. */
export async function navigate(path: string, historyIndex?: number): Promise<void> {
  // Must come before `stillHere` is taken, so that the check belongs to this navigation. With the
  // requests emptied, `settle` ignores the answers to older ones.
  explorer.setState({ navigation: {}, listingRequests: new Map(), loading: true, error: null, query: '' })
  const isStillHere = stillHere()
  try {
    const listing = await quilfen.listDirectory(path)
    if (!isStillHere()) return
    // The path of the answer counts, not the one asked for, which may be empty for the home
    // folder.
    explorer.setState(({ visits, location }) => ({
      ...visitFolder(visits, location, listing.path, historyIndex),
      listings: new Map([[listing.path, listing]]),
      loading: false,
      menu: null,
      locationPopup: null,
      nameEdit: null,
    }))
    // The location's own listing is already held, so `loadListing` only reads the open folders.
    await loadShownFolders(loadListing)
  } catch (failure) {
    if (!isStillHere()) return
    explorer.setState({ loading: false })
    showInBanner(failure)
  }
}

export function stepInHistory(step: -1 | 1): void {
  const { history, index } = explorer.getState().visits
  // At index 0, a step of -1 finds nothing at -1, and the call has no effect. The same holds past
  // the newest entry.
  const entry = history[index + step]
  if (entry) void navigate(entry.path, index + step)
}

/** Lets every place that the explorer knows follow what a batch has moved and removed. */
export function applyResults(results: readonly FileOperationResult[]): void {
  // Kept from before the removal, since the neighbours of a removed entry can only be found among
  // the old rows.
  const before = explorer.getState()
  dropRemovedEntries(results)
  changeEveryLocation(location => locationAfterOperations(location, results))
  const { path } = explorer.getState().location
  if (path !== before.location.path) void navigate(path)
  else goOnBesideRemoved(before, results)
}

/** The keyboard would begin at the top again. */
function goOnBesideRemoved(before: ExplorerState, results: readonly FileOperationResult[]): void {
  const { focus } = before.location.selection
  const { selection } = explorer.getState().location
  // Goes on only if the operations have taken the focus away. One that was never there, or is
  // still there, needs no successor.
  if (focus === null || selection.focus !== null) return
  const isGone = (path: string) => pathAfterOperations(path, results) === null
  // An entry that is still selected comes first, then one beside the old focus that the batch has
  // not removed as well.
  const next = selection.paths[0] ?? entryBeside(explorerRows(before), focus, isGone)
  if (next !== undefined) changeLocation(() => ({ selection: selectTreePath(selection, next) }))
}

/**
 * The visits change along with the location, or a step back would lead to a path from before the
 * operations.
 */
export function changeEveryLocation(change: (location: ExplorerLocation) => ExplorerLocation): void {
  explorer.setState(({ location, visits }) => ({
    location: change(location),
    visits: mapVisits(visits, change),
  }))
}
