/*
 * Draws the explorer's rows as one tree that keeps keyboard focus itself and points at its current
 * row through aria-activedescendant. Rows from the explorer store become a list of lines, to which
 * a parent link and a field for a new entry may be added; scroll position and height then decide
 * which lines are rendered. Presses, drags and menu requests that reach the container are matched
 * to an entry through the nearest data-file-path attribute. Line numbers count the added lines
 * too, so they are not indexes into explorerRows.
 */
import { type DragEvent, type MouseEvent, useLayoutEffect, useMemo, useRef } from 'react'
import { type ExplorerRow, folderOfEntry } from '../../../../domain/files/file-tree'
import { parentFolderPath } from '../../../../domain/files/paths'
import { emptyTreeSelection } from '../../../../domain/files/tree-selection'
import { FolderIcon } from '../../../kit/files/folder-icon'
import { useTranslator } from '../../../kit/localization/use-translator'
import { classNames } from '../../../kit/look/class-names'
import { toStylePixels } from '../../../kit/look/style-pixels'
import { machineViewKey } from '../../../model/state/selectors'
import { useShell } from '../../../model/state/shell-store'
import { clearDropTarget, dragOverFolder, dropOnFolder, endRowDrag } from '../actions/drag-entries'
import { fileClipboard } from '../actions/file-clipboard'
import { explorerRows, isSearch, shownEntry } from '../explorer/explorer-rows'
import { type ExplorerState, explorer, select } from '../explorer/explorer-store'
import { FileRow, NewEntryRow, rowId } from './file-row'
import { openRowMenu } from './row-actions'
import { browseTo } from './tree-focus'
import { followTreeKeys } from './tree-keys'
import { bringLineIntoView, useRowsInView } from './use-rows-in-view'
import './file-tree.css'

/** What can stand on a line of the tree. */
type TreeLine = ExplorerRow | { inputDepth: number } | 'parent'

/** Draws only the rows near the view, however many there are. The keyboard stays with the tree itself. */
export function FileTree() {
  const { t } = useTranslator()
  const tree = useRef<HTMLDivElement>(null)
  const path = explorer.use(({ location }) => location.path)
  const selection = explorer.use(({ location }) => location.selection)
  const isBusy = explorer.use(({ loading, searching }) => loading || searching)
  const isDropTarget = explorer.use(({ dropTarget, location }) => dropTarget === location.path)
  const renamed = explorer.use(({ nameEdit }) => (nameEdit?.kind === 'rename' ? nameEdit.path : null))
  const lines = useTreeLines()
  const { first, end } = useRowsInView(tree)
  const selected = useMemo(() => new Set(selection.paths), [selection.paths])
  const cut = useCutPaths()

  // Is -1 when nothing has the focus or the focused path is not among the lines, for example
  // inside a closed folder.
  const focusLine = useMemo(() => lineOf(lines, selection.focus), [lines, selection.focus])
  const editLine = useMemo(
    () => (renamed ? lineOf(lines, renamed) : lines.findIndex(isNewEntry)),
    [lines, renamed],
  )
  // Rows that come and go elsewhere must not pull the view away from where the user has scrolled.
  const followed = editLine >= 0 ? editLine : focusLine >= 0 && selection.focus
  // biome-ignore lint/correctness/useExhaustiveDependencies: see above
  useLayoutEffect(() => {
    if (followed !== false) bringLineIntoView(tree.current!, editLine >= 0 ? editLine : focusLine)
  }, [followed])

  // A field that is scrolled out of view keeps its text and the keyboard.
  const inView = lines.slice(first, end).map((_, offset) => first + offset)
  const drawn = [...new Set([...inView, editLine, focusLine])]
    .filter(index => index >= 0)
    .sort((a, b) => a - b)

  // Entries are keyed by path, not by line, so React keeps the same row element when lines above
  // it come or go.
  const drawLine = (index: number) => {
    const line = lines[index]!
    if (line === 'parent') return <ParentRow key="parent" path={parentFolderPath(path)} />
    if (isNewEntry(line)) return <NewEntryRow key="new" line={index} depth={line.inputDepth} />
    const own = line.entry.path
    return (
      <FileRow
        key={own}
        row={line}
        line={index}
        isSelected={selected.has(own)}
        isFocused={index === focusLine}
        isCut={cut.has(own)}
      />
    )
  }

  // The inner block is as high as all lines together, so the scroll range is right though few of
  // them are rendered. The note shows for an empty list and also when the parent link is the only
  // line.
  return (
    <div
      ref={tree}
      className={classNames('file-tree', { 'is-drop-target': isDropTarget })}
      role="tree"
      tabIndex={0}
      aria-label={t('files.explorer.tree')}
      aria-multiselectable
      aria-busy={isBusy}
      aria-activedescendant={focusLine < 0 ? undefined : rowId(focusLine)}
      onKeyDown={followTreeKeys}
      onMouseDown={pressBesideRows}
      onContextMenu={openMenu}
      onDragEnter={drag => dragOverFolder(folderUnder(drag), drag)}
      onDragOver={drag => dragOverFolder(folderUnder(drag), drag)}
      onDragLeave={leave}
      onDrop={drop => dropOnFolder(folderUnder(drop), drop)}
      onDragEnd={endRowDrag}
    >
      <div className="file-rows" style={{ height: `calc(${lines.length} * var(--row))` }}>
        {drawn.map(drawLine)}
      </div>
      {lines.every(line => line === 'parent') && <EmptyNote />}
    </div>
  )
}

/**
 * A new entry's field stands above the rows if it belongs to the shown folder, or else right below
 * its folder's row: under a folder at depth 1 it gets depth 2. If that folder has no row, there is
 * no field. A search shows neither field nor parent link.
 */
function useTreeLines(): readonly TreeLine[] {
  const rows = explorer.use(explorerRows)
  const hasParent = explorer.use(state => state.location.path.length > 1 && !isSearch(state))
  const path = explorer.use(({ location }) => location.path)
  // Picks only the folder out of nameEdit, which is replaced at each keystroke, so typing does not
  // rebuild the lines.
  const newEntryFolder = explorer.use(state =>
    state.nameEdit && state.nameEdit.kind !== 'rename' && !isSearch(state) ? state.nameEdit.directory : null,
  )

  return useMemo(() => {
    const lines: TreeLine[] = hasParent ? ['parent'] : []
    if (newEntryFolder === path) lines.push({ inputDepth: 0 })
    for (const row of rows) {
      lines.push(row)
      if (row.entry.path === newEntryFolder) lines.push({ inputDepth: row.depth + 1 })
    }
    return lines
  }, [rows, hasParent, path, newEntryFolder])
}

/**
 * Cut paths count only on the machine they were cut on. A copy, or a cut from another machine,
 * gives null, and a Set made from null is empty.
 */
function useCutPaths(): ReadonlySet<string> {
  const machine = useShell(machineViewKey)
  const paths = fileClipboard.use(clipboard =>
    clipboard?.kind === 'move' && clipboard.machine === machine ? clipboard.paths : null,
  )
  return useMemo(() => new Set(paths), [paths])
}

/**
 * The file-row class makes pressBesideRows leave the selection alone here. Arrow keys skip this
 * row, since they walk explorerRows, which does not contain it.
 */
function ParentRow({ path }: { path: string }) {
  const { t } = useTranslator()

  return (
    <button
      type="button"
      className="row file-row file-parent-row"
      role="treeitem"
      tabIndex={-1}
      title={path}
      aria-label={t('files.explorer.parent')}
      onClick={() => browseTo(path)}
    >
      <span className="file-row-disclosure" />
      <FolderIcon />
      ..
    </button>
  )
}

/**
 * The key makes React replace the paragraph when the note changes instead of editing its text.
 */
function EmptyNote() {
  const { t } = useTranslator()
  const note = explorer.use(emptyNoteKey)
  return (
    note && (
      <p key={note} className="empty-note appears-late">
        {t(note)}
      </p>
    )
  )
}

/** A folder that could not be read is not empty. */
function emptyNoteKey(state: ExplorerState) {
  // Running work is checked first, so that "no matches" or "empty" is not claimed before it has
  // ended.
  if (state.searching) return 'files.explorer.searching'
  if (state.loading) return 'common.states.loading'
  if (isSearch(state)) return 'files.explorer.noMatches'
  return state.listings.has(state.location.path) ? 'files.explorer.empty' : undefined
}

/**
 * The string has to be ruled out first, because the in operator throws on a primitive.
 */
function isNewEntry(line: TreeLine): line is { inputDepth: number } {
  return line !== 'parent' && 'inputDepth' in line
}

function lineOf(lines: readonly TreeLine[], path: string | null): number {
  return path === null
    ? -1
    : lines.findIndex(line => line !== 'parent' && 'entry' in line && line.entry.path === path)
}

/**
 * A press on the scroll bar hits the container itself, beyond clientWidth, which leaves the bar
 * out. With a clientWidth of 285, a press at 290 keeps the selection and one at 100 beside the
 * rows clears it.
 */
function pressBesideRows({ button, target, currentTarget, nativeEvent }: MouseEvent): void {
  const isOnScrollBar =
    target === currentTarget && toStylePixels(nativeEvent.offsetX) >= currentTarget.clientWidth
  if (button === 0 && !isOnScrollBar && !(target as Element).closest('.file-row')) select(emptyTreeSelection)
}

function openMenu(event: MouseEvent): void {
  // A name field keeps its native menu for text.
  if (event.target instanceof HTMLInputElement) return
  event.preventDefault()
  const { menu, location } = explorer.getState()
  // The menu key has opened it already.
  if (menu) return
  const place = { x: event.clientX, y: event.clientY }
  const entry = entryUnder(event)
  if (entry) openRowMenu(entry, place)
  else explorer.setState({ menu: { ...place, paths: [], directory: location.path } })
}

/**
 * The browser also reports a leave when the pointer moves between elements inside the tree; those
 * must keep the drop target. Without a relatedTarget, the drag counts as having left.
 */
function leave({ currentTarget, relatedTarget }: DragEvent): void {
  if (!(relatedTarget instanceof Node && currentTarget.contains(relatedTarget))) clearDropTarget()
}

/**
 * Beside the rows, the folder being shown takes the drop.
 */
function folderUnder(event: MouseEvent): string {
  const entry = entryUnder(event)
  return entry ? folderOfEntry(entry) : explorer.getState().location.path
}

function entryUnder({ target }: MouseEvent) {
  return shownEntry((target as Element).closest<HTMLElement>('[data-file-path]')?.dataset.filePath)
}
