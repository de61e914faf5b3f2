/*
 * Handles drags that start on rows of the file tree and drops on its folders. `startRowDrag`
 * remembers the dragged paths in `dragList`, `dragOverFolder` marks a target in the explorer store
 * and starts a timer to open it, and `dropOnFolder` plans a transfer or an upload. `endRowDrag`
 * has to follow a drag, since a list left over would make a later one look like the tree's own.
 */
import type { DragEvent } from 'react'
import { shallow } from 'zustand/vanilla/shallow'
import { distinctFilePaths } from '../../../../domain/files/paths'
import { shownName } from '../../../../domain/files/shown-name'
import { selectTreePath } from '../../../../domain/files/tree-selection'
import { t } from '../../../../locales/i18n'
import { setFileDragGhost } from '../../../kit/drags/drag-ghost'
import { carriesPaths, ownDraggedPaths } from '../../../kit/drags/dragged-paths'
import { droppedFiles, hasDroppedFiles } from '../../../kit/drags/dropped-files'
import { type DraggedEntries, dragEntries, pressEntries } from '../../../model/files/drag-out'
import { isRemoteMachine } from '../../../model/state/selectors'
import { shell } from '../../../model/state/shell-store'
import { stillShown } from '../../../model/state/still-shown'
import { explorerRows } from '../explorer/explorer-rows'
import { explorer, select } from '../explorer/explorer-store'
import { toggleFolder } from '../explorer/reveal'
import { planTransfer } from './transfer-entries'
import { uploadInto } from './upload-into'

const OPEN_AFTER_MS = 650

/** The tree takes only its own drag: the paths of another window may be another machine's. */
let dragList: readonly string[] = []
let openTimer: ReturnType<typeof setTimeout> | undefined

/** A drag may follow, of all that is selected with the row. */
export function pressRow(path: string): void {
  void pressEntries(entriesWith(path))
}

export function startRowDrag(path: string, { dataTransfer }: DragEvent): void {
  select(selectTreePath(explorer.getState().location.selection, path))
  const entries = entriesWith(path)
  dragList = entries.paths
  // Permits both effects that `transferKind` can choose while the drag moves.
  dataTransfer.effectAllowed = 'copyMove'
  dragEntries(dataTransfer, entries, t('files.explorer.failure.prepareDrag'))
  const count = dragList.length
  setFileDragGhost(
    dataTransfer,
    count === 1 ? shownName(dragList[0]!) : t('files.explorer.status.selected', { count }),
  )
}

/** Marks the folder, and opens it when the drag rests there. */
export function dragOverFolder(folder: string, drag: DragEvent): void {
  // During a drag the browser reveals the types of the data but not their content, so the paths
  // themselves are compared on the drop.
  const isOwn = dragList.length > 0 && carriesPaths(drag.dataTransfer)
  if (!isOwn && !isUpload(drag)) return
  // Without this the browser would refuse the drop.
  drag.preventDefault()
  drag.dataTransfer.dropEffect = isOwn ? transferKind(drag) : 'copy'
  // This event repeats while the pointer rests. Returning here lets the timer run on instead of
  // starting its 650 ms anew.
  if (explorer.getState().dropTarget === folder) return
  clearTimeout(openTimer)
  explorer.setState({ dropTarget: folder })
  openTimer = setTimeout(() => {
    // Checked when the timer fires, because toggling a folder that was opened meanwhile would
    // close it.
    if (!explorer.getState().location.expanded.has(folder)) toggleFolder(folder)
  }, OPEN_AFTER_MS)
}

export function dropOnFolder(folder: string, drop: DragEvent): void {
  drop.preventDefault()
  const paths = ownDraggedPaths(drop.dataTransfer)
  // An empty list, unlike an absent one, rules out both the transfer and the upload.
  const isOfLeftMachine = paths?.length === 0
  if (paths && !isOfLeftMachine && shallow(paths, dragList))
    void planTransfer(transferKind(drop), paths, folder)
  else if (!isOfLeftMachine && isUpload(drop)) void uploadDrop(folder, drop)
  // Comes after the comparison above, as it empties `dragList`.
  endRowDrag()
}

export function clearDropTarget(): void {
  clearTimeout(openTimer)
  explorer.setState({ dropTarget: null })
}

export function endRowDrag(): void {
  dragList = []
  clearDropTarget()
}

function entriesWith(path: string): DraggedEntries {
  const state = explorer.getState()
  const paths = distinctFilePaths(selectTreePath(state.location.selection, path).paths)
  const wanted = new Set(paths)
  const shown = explorerRows(state).filter(({ entry }) => wanted.has(entry.path))
  // The version changes with the data of the dragged rows. Paths without a row in the tree, as in
  // a collapsed folder, add nothing to it.
  return { paths, version: JSON.stringify(shown.map(({ entry }) => entry)) }
}

function isUpload({ dataTransfer }: DragEvent): boolean {
  return hasDroppedFiles(dataTransfer) && isRemoteMachine(shell.getState())
}

async function uploadDrop(folder: string, { dataTransfer }: DragEvent): Promise<void> {
  const isStillShown = stillShown('machine')
  // The dropped files are requested before the first wait, since the browser empties the transfer
  // data once the event is over.
  const localPaths = (await droppedFiles(dataTransfer)).map(({ localPath }) => localPath)
  if (localPaths.length > 0 && isStillShown()) await uploadInto(folder, localPaths)
}

function transferKind({ altKey }: DragEvent): 'copy' | 'move' {
  // Both hovering and dropping ask here, so the effect shown matches what a drop does with the
  // same key held.
  return altKey ? 'copy' : 'move'
}
