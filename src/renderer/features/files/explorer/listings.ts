import { shownErrorMessage } from '../../../../domain/error-message'
import {
  type FileOperationResult,
  placeAfter,
  removesFilePath,
  succeededOperations,
} from '../../../../domain/files/file-operations'
import type { DirectoryListing, FileEntry } from '../../../../domain/files/file-records'
import { isMissingPathError } from '../../../../domain/service/service-failures'
import { stillShown } from '../../../model/state/still-shown'
import { changeLocation, type ExplorerState, explorer, stillHere } from './explorer-store'

/** Takes the listing that is held, or the one that is on its way. */
export async function loadListing(path: string): Promise<void> {
  const { listings, listingRequests } = explorer.getState()
  if (!listings.has(path)) await (listingRequests.get(path) ?? reloadListing(path))
}

export async function reloadListing(path: string): Promise<void> {
  const request = quilfen.listDirectory(path)
  explorer.setState(({ listingRequests }) => ({
    listingRequests: new Map(listingRequests).set(path, request),
  }))
  try {
    settle(path, request, await request)
  } catch (failure) {
    settle(path, request, isMissingPathError(failure) ? undefined : explorer.getState().listings.get(path))
    throw failure
  }
}

/** Lists the location and its open folders again, and repeats a search. */
export async function refreshExplorer(): Promise<void> {
  const isStillShown = stillShown('machine')
  explorer.setState({ refreshing: true, error: null })
  await loadShownFolders(reloadListing)
  if (isStillShown())
    explorer.setState(({ searchRound }) => ({ refreshing: false, searchRound: searchRound + 1 }))
}

/** An open folder that is gone is closed. Any other failure goes to the banner. */
export async function loadShownFolders(load: (path: string) => Promise<void>): Promise<void> {
  const isStillHere = stillHere()
  const state = explorer.getState()
  const report = (folder: string, failure: unknown) => {
    if (!isStillHere()) return
    if (folder !== state.location.path && isMissingPathError(failure)) closeFolder(folder)
    else showInBanner(failure)
  }
  await Promise.all(shownFolders(state).map(folder => load(folder).catch(failure => report(folder, failure))))
}

/** Before their folder is listed again, an arrow key could lead to them, and the next one would begin at the top. */
export function dropRemovedEntries(results: readonly FileOperationResult[]): void {
  const removed = new Set<string>()
  for (const operation of succeededOperations(results)) {
    if (removesFilePath(operation.kind)) removed.add(operation.path)
    // It may replace one of them.
    else removed.delete(placeAfter(operation))
  }
  if (removed.size === 0) return
  const withoutRemoved = <Found extends { entries: readonly FileEntry[] }>(found: Found): Found => ({
    ...found,
    entries: found.entries.filter(({ path }) => !removed.has(path)),
  })
  explorer.setState(({ listings, search }) => ({
    listings: new Map([...listings].map(([path, listing]) => [path, withoutRemoved(listing)])),
    search: search && withoutRemoved(search),
  }))
}

export function shownFolders({ location }: ExplorerState): string[] {
  return [location.path, ...location.expanded].filter(folder => folder !== '')
}

export function closeFolder(path: string): void {
  changeLocation(({ expanded }) => ({ expanded: new Set([...expanded].filter(open => open !== path)) }))
}

export function showInBanner(failure: unknown): void {
  explorer.setState({ error: shownErrorMessage(failure) })
}

/** The answer to an older request could bring back files that are deleted. */
function settle(
  path: string,
  request: Promise<DirectoryListing>,
  listing: DirectoryListing | undefined,
): void {
  const state = explorer.getState()
  if (state.listingRequests.get(path) !== request) return
  const [listings, listingRequests] = [new Map(state.listings), new Map(state.listingRequests)]
  listingRequests.delete(path)
  if (listing) listings.set(path, listing).set(listing.path, listing)
  else listings.delete(path)
  explorer.setState({ listings, listingRequests })
}
