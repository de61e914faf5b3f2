import { mapVisits, visitFolder } from '../../../../domain/files/explorer-visits'
import type { FileOperationResult } from '../../../../domain/files/file-operations'
import { type ExplorerLocation, locationAfterOperations } from '../../../../domain/files/file-tree'
import { explorer, stillHere } from './explorer-store'
import { loadListing, loadShownFolders, showInBanner } from './listings'

/** Makes a folder the location, as it was when it was last left. The empty path is the home folder. */
export async function navigate(path: string, historyIndex?: number): Promise<void> {
  explorer.setState({ navigation: {}, listingRequests: new Map(), loading: true, error: null, query: '' })
  const isStillHere = stillHere()
  try {
    const listing = await quilfen.listDirectory(path)
    if (!isStillHere()) return
    explorer.setState(({ visits, location }) => ({
      ...visitFolder(visits, location, listing.path, historyIndex),
      listings: new Map([[listing.path, listing]]),
      loading: false,
      menu: null,
      locationPopup: null,
      nameEdit: null,
    }))
    await loadShownFolders(loadListing)
  } catch (failure) {
    if (!isStillHere()) return
    explorer.setState({ loading: false })
    showInBanner(failure)
  }
}

export function stepInHistory(step: -1 | 1): void {
  const { history, index } = explorer.getState().visits
  const entry = history[index + step]
  if (entry) void navigate(entry.path, index + step)
}

/** Lets every place that the explorer knows follow what a batch has moved and removed. */
export function applyResults(results: readonly FileOperationResult[]): void {
  const before = explorer.getState().location.path
  changeEveryLocation(location => locationAfterOperations(location, results))
  const { path } = explorer.getState().location
  if (path !== before) void navigate(path)
}

export function changeEveryLocation(change: (location: ExplorerLocation) => ExplorerLocation): void {
  explorer.setState(({ location, visits }) => ({
    location: change(location),
    visits: mapVisits(visits, change),
  }))
}
