import { type FileOperationResult, pathAfterOperations } from './file-operations'
import type { DirectoryListing, FileEntry } from './file-records'
import { containsFilePath, parentFolderPath } from './paths'
import { emptyTreeSelection, mapTreeSelection, type TreeSelection } from './tree-selection'

/** Where the explorer stands, and what it shows there. */
export interface ExplorerLocation {
  /** Empty until the home folder is known. */
  path: string
  /** The open folders below it. */
  expanded: ReadonlySet<string>
  selection: TreeSelection
  scroll: number
}

export interface ExplorerRow {
  entry: FileEntry
  depth: number
  /** Among its siblings, from 1. */
  position: number
  siblings: number
}

/** Links can make a tree endless. */
const DEEPEST_LEVEL = 256

export function newLocation(path: string): ExplorerLocation {
  return { path, expanded: new Set(), selection: emptyTreeSelection, scroll: 0 }
}

/** The entries of the root, each open folder followed by its own. */
export function flattenFileTree(
  root: string,
  listings: ReadonlyMap<string, Pick<DirectoryListing, 'entries'>>,
  expanded: ReadonlySet<string>,
): ExplorerRow[] {
  const rows: ExplorerRow[] = []
  const addRowsOf = (folder: string, depth: number): void => {
    const entries = listings.get(folder)?.entries ?? []
    for (const [index, entry] of entries.entries()) {
      rows.push({ entry, depth, position: index + 1, siblings: entries.length })
      if (entry.isDirectory && expanded.has(entry.path) && depth < DEEPEST_LEVEL)
        addRowsOf(entry.path, depth + 1)
    }
  }
  addRowsOf(root, 0)
  return rows
}

/** The entry to go on with after one that has gone: the next in its folder, else the one before it, else the folder. */
export function entryBeside(
  rows: readonly ExplorerRow[],
  path: string,
  isGone: (path: string) => boolean,
): string | undefined {
  // The whole folder may have gone with it.
  const index = rows.findIndex(({ entry }) => isGone(entry.path) && containsFilePath(entry.path, path))
  const depth = rows[index]?.depth
  if (depth === undefined) return undefined
  const mayFollow = (row: ExplorerRow) =>
    row.depth < depth || (row.depth === depth && !isGone(row.entry.path))
  const next = rows.slice(index).find(mayFollow)
  return (next?.depth === depth ? next : rows.slice(0, index).findLast(mayFollow))?.entry.path
}

/** The folder that a row stands for when something is put there. */
export function folderOfEntry({ path, isDirectory }: FileEntry): string {
  return isDirectory ? path : parentFolderPath(path)
}

/** A location follows its folder. When that is removed, the nearest one above takes its place. */
export function locationAfterOperations(
  location: ExplorerLocation,
  results: readonly FileOperationResult[],
): ExplorerLocation {
  const remainingFolder = (folder: string): string =>
    pathAfterOperations(folder, results) ??
    (folder === '/' ? folder : remainingFolder(parentFolderPath(folder)))
  const path = remainingFolder(location.path)
  const placeOf = (inner: string) => {
    const place = pathAfterOperations(inner, results)
    return place !== null && containsFilePath(path, place) ? place : null
  }
  return {
    path,
    expanded: new Set([...location.expanded].flatMap(folder => placeOf(folder) ?? [])),
    selection: mapTreeSelection(location.selection, placeOf),
    scroll: location.scroll,
  }
}
