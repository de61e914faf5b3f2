/*
 * Carries out what a click, a key or a menu request does to a row: selecting it, opening it or
 * showing its menu. Each selection is computed from the one in the explorer store and written back
 * with select; opening goes on to toggleFolder or to the documents.
 */
import type { MouseEvent } from 'react'
import type { FileEntry } from '../../../../domain/files/file-records'
import { folderOfEntry } from '../../../../domain/files/file-tree'
import {
  type SelectionKeys,
  selectTreePath,
  updateTreeSelection,
} from '../../../../domain/files/tree-selection'
import { openChosenDocument, openDocument } from '../../documents/open-document'
import { explorerRows } from '../explorer/explorer-rows'
import { type ExplorerMenuRequest, explorer, select } from '../explorer/explorer-store'
import { toggleFolder } from '../explorer/reveal'

/** A plain click opens, and the second one of a double click keeps a file open. */
export function clickRow(entry: FileEntry, { detail, metaKey, ctrlKey, shiftKey }: MouseEvent): void {
  // The browser counts clicks in detail, so a double click on a file arrives as 1, a preview, and
  // then 2, which opens it for good. On a folder the second is dropped, or it would undo the first
  // one's toggle.
  const isRepeated = detail > 1
  if (isRepeated && entry.isDirectory) return
  const toggle = metaKey || ctrlKey
  selectRow(entry.path, { toggle, range: shiftKey })
  if (!toggle && !shiftKey) openEntry(entry, isRepeated ? 'for-good' : 'preview')
}

export function selectRow(path: string, keys: SelectionKeys): void {
  const state = explorer.getState()
  const rowPaths = explorerRows(state).map(({ entry }) => entry.path)
  select(updateTreeSelection(state.location.selection, path, rowPaths, keys))
}

/** An open folder closes instead. */
export function openEntry({ path, isDirectory }: FileEntry, how: 'preview' | 'for-good'): void {
  if (isDirectory) toggleFolder(path)
  else if (how === 'preview') void openDocument(path, { preview: true })
  else void openChosenDocument(path)
}

export function openRowMenu(
  entry: FileEntry,
  place: Pick<ExplorerMenuRequest, 'x' | 'y' | 'fromKeyboard'>,
): void {
  // The menu gets the same paths that are selected, so both name the same entries.
  const selection = selectTreePath(explorer.getState().location.selection, entry.path)
  select(selection)
  explorer.setState({ menu: { ...place, paths: selection.paths, directory: folderOfEntry(entry) } })
}
