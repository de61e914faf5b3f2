import type { FileEntry } from '../../../../domain/files/file-records'
import { ancestorFolderPaths, containsFilePath, parentFolderPath } from '../../../../domain/files/paths'
import { onlyTreePath, pruneTreeSelection } from '../../../../domain/files/tree-selection'
import { resolveTypedPath } from '../../../../domain/files/typed-path'
import { stillShown } from '../../../model/state/still-shown'
import { changeLocation, explorer, stillChosen, stillHere } from './explorer-store'
import { closeFolder, loadListing, reloadListing, showInBanner } from './listings'
import { changeEveryLocation, navigate } from './navigate'

/** The reveals under way that are still wanted. */
const pendingReveals = new Set<{ path: string }>()

/** Goes to a folder, or to the folder of a file and selects the file there. */
export function reveal(path: string): Promise<void> {
  return withEntry(path, async (entry, isWanted) => {
    if (entry.isDirectory) return navigate(entry.path)
    const folder = parentFolderPath(entry.path)
    const { location, loading } = explorer.getState()
    if (folder !== location.path || loading) await navigate(folder)
    if (isWanted() && folder === explorer.getState().location.path) select(entry.path)
  })
}

/**
 * Opens the folders down to a path below the location. It is selected, unless the user has selected several or is at work
 * in the tree, where the next key would be meant for another entry.
 */
export async function revealInside(path: string): Promise<void> {
  if (!liesBelowLocation(path)) return
  await withEntry(path, async (entry, isWanted) => {
    const isStillHere = stillHere()
    await expand(entry.isDirectory ? path : parentFolderPath(path))
    if (!isStillHere() || !isWanted() || !liesBelowLocation(path)) return
    const isInUse = document.querySelector('.file-tree:focus-within') !== null
    if (!isInUse && explorer.getState().location.selection.paths.length <= 1) select(path)
  })
}

/** Gives what is there, unless that has failed, which is shown. */
export async function goToTypedPath(text: string): Promise<FileEntry | undefined> {
  const isStillShown = stillShown('machine')
  try {
    const home = text.trim().startsWith('~') ? (await quilfen.listDirectory('')).path : ''
    const entry = await quilfen.statPath(resolveTypedPath(text, explorer.getState().location.path, home))
    if (isStillShown()) await reveal(entry.path)
    return isStillShown() ? entry : undefined
  } catch (failure) {
    if (isStillShown()) showInBanner(failure)
    return undefined
  }
}

/** Opens a folder and all between it and the location. */
export async function expand(path: string): Promise<void> {
  if (!liesBelowLocation(path)) return
  const isStillHere = stillHere()
  const folders = [...ancestorFolderPaths(explorer.getState().location.path, path).slice(1), path]
  await Promise.all(folders.map(loadListing))
  if (!isStillHere() || !liesBelowLocation(path)) return
  changeLocation(({ expanded }) => ({ expanded: new Set([...expanded, ...folders]) }))
}

export function toggleFolder(path: string): void {
  const isStillShown = stillShown('machine')
  if (explorer.getState().location.expanded.has(path)) closeFolder(path)
  else expand(path).catch(failure => isStillShown() && showInBanner(failure))
}

/** Selects an entry that has just been made, unless the user has chosen another one meanwhile. */
export async function showEntry(path: string): Promise<void> {
  if (!liesBelowLocation(path)) return
  const isStillHere = stillHere()
  const isStillChosen = stillChosen()
  await reloadListing(parentFolderPath(path))
  await expand(parentFolderPath(path))
  if (isStillHere() && isStillChosen()) select(path)
}

/** The rows of closed documents are not selected any more, nor about to be. */
export function forgetDocuments(paths: ReadonlySet<string>): void {
  for (const pending of pendingReveals) if (paths.has(pending.path)) pendingReveals.delete(pending)
  changeEveryLocation(location => ({ ...location, selection: pruneTreeSelection(location.selection, paths) }))
}

function select(path: string): void {
  changeLocation(() => ({ selection: onlyTreePath(path) }))
}

async function withEntry(
  path: string,
  show: (entry: FileEntry, isWanted: () => boolean) => Promise<void>,
): Promise<void> {
  const pending = { path }
  const isStillShown = stillShown('machine')
  const isStillHere = stillHere()
  const isWanted = () => pendingReveals.has(pending) && isStillShown()
  pendingReveals.add(pending)
  try {
    const entry = await quilfen.statPath(path)
    if (isStillHere() && isWanted()) await show(entry, isWanted)
  } catch (failure) {
    if (isWanted()) showInBanner(failure)
  } finally {
    pendingReveals.delete(pending)
  }
}

function liesBelowLocation(path: string): boolean {
  const root = explorer.getState().location.path
  return root !== '' && path !== root && containsFilePath(root, path)
}
