import { shallow } from 'zustand/vanilla/shallow'
import type { FileEntry } from '../../../../domain/files/file-records'
import { type ExplorerRow, flattenFileTree, folderOfEntry } from '../../../../domain/files/file-tree'
import { type ExplorerState, explorer } from './explorer-store'

let last: { inputs: unknown[]; rows: readonly ExplorerRow[] } = { inputs: [], rows: [] }

/** The folders' rows, or the results of a search. The same list until they change, so it works as a selector. */
export function explorerRows(state: ExplorerState): readonly ExplorerRow[] {
  const { location, listings, search } = state
  const inputs = isSearch(state) ? [search] : [location.path, listings, location.expanded]
  if (!shallow(inputs, last.inputs)) last = { inputs, rows: rowsOf(state) }
  return last.rows
}

export function isSearch({ query }: ExplorerState): boolean {
  return query.trim() !== ''
}

export function shownEntry(path: string | null | undefined): FileEntry | undefined {
  return explorerRows(explorer.getState()).find(({ entry }) => entry.path === path)?.entry
}

/** Where new and pasted entries go: into the one selected folder, beside the one selected file, else to the top. */
export function targetFolder(): string {
  const { path, selection } = explorer.getState().location
  const selected = selection.paths.length === 1 ? shownEntry(selection.paths[0]) : undefined
  return selected ? folderOfEntry(selected) : path
}

function rowsOf(state: ExplorerState): ExplorerRow[] {
  const { location, listings, search } = state
  if (!isSearch(state)) return flattenFileTree(location.path, listings, location.expanded)
  const found = search?.entries ?? []
  return found.map((entry, index) => ({ entry, depth: 0, position: index + 1, siblings: found.length }))
}
