import { type ExplorerLocation, newLocation } from './file-tree'

/** Where the explorer has been, each place as the user left it. */
export interface ExplorerVisits {
  history: readonly ExplorerLocation[]
  /** The present entry of the history, -1 before the first visit. */
  index: number
  /** Outlives the history's entries, which a new visit after going back cuts off. */
  byFolder: ReadonlyMap<string, ExplorerLocation>
}

export const NO_VISITS: ExplorerVisits = { history: [], index: -1, byFolder: new Map() }

const MOST_VISITS = 50

/** Leaves a location for a folder, or with an index for that entry of the history. */
export function visitFolder(
  { history, index, byFolder }: ExplorerVisits,
  left: ExplorerLocation,
  path: string,
  historyIndex?: number,
): { visits: ExplorerVisits; location: ExplorerLocation } {
  const remembered = new Map([...new Map(byFolder).set(left.path, left)].slice(-MOST_VISITS))
  const earlier = index < 0 ? history : history.with(index, left)
  if (historyIndex !== undefined) {
    return {
      visits: { history: earlier, index: historyIndex, byFolder: remembered },
      location: earlier[historyIndex]!,
    }
  }
  const location = remembered.get(path) ?? newLocation(path)
  const longer = [...earlier.slice(0, index + 1), location].slice(-MOST_VISITS)
  return { visits: { history: longer, index: longer.length - 1, byFolder: remembered }, location }
}

export function mapVisits(
  { history, index, byFolder }: ExplorerVisits,
  change: (location: ExplorerLocation) => ExplorerLocation,
): ExplorerVisits {
  const remembered = [...byFolder.values()].map(change)
  return {
    history: history.map(change),
    index,
    byFolder: new Map(remembered.map(location => [location.path, location])),
  }
}
