/*
 * Maps key presses on the focused tree to explorer actions. A press is turned into a stroke name,
 * looked up among the actions for the whole tree, then among those for the focused row, and last
 * tried as a step to another row. The tables are built anew at each press, so their actions work
 * on the location and selection of that moment.
 */
import type { KeyboardEvent } from 'react'
import type { FileEntry } from '../../../../domain/files/file-records'
import { parentFolderPath } from '../../../../domain/files/paths'
import { emptyTreeSelection, onlyTreePath } from '../../../../domain/files/tree-selection'
import { pressedStrokes } from '../../../kit/keys/pressed-strokes'
import { copyToFileClipboard } from '../actions/file-clipboard'
import { startInlineRename } from '../actions/inline-name'
import { removeEntries } from '../actions/remove-entries'
import { pasteFileClipboard } from '../actions/transfer-entries'
import { undoLastFileChange } from '../actions/undo-file-change'
import { explorerRows, shownEntry, targetFolder } from '../explorer/explorer-rows'
import { explorer, isChangingFiles, select } from '../explorer/explorer-store'
import { refreshExplorer } from '../explorer/listings'
import { navigate, stepInHistory } from '../explorer/navigate'
import { toggleFolder } from '../explorer/reveal'
import { openEntry, openRowMenu, selectRow } from './row-actions'

type KeyActions = Record<string, (() => unknown) | undefined>

export function followTreeKeys(press: KeyboardEvent<HTMLElement>): void {
  // Keys typed into a name field inside the tree bubble up to here and must be left to the field.
  if (press.target !== press.currentTarget) return
  const stroke = explorerStroke(press)
  const focused = shownEntry(explorer.getState().location.selection.focus)
  const action =
    treeActions()[stroke] ?? (focused && rowActions(focused, press.currentTarget)[stroke]) ?? step(press)
  // Unknown keys pass on untouched. A known one is consumed even if its action then does nothing,
  // such as F2 with two paths selected.
  if (!action) return
  press.preventDefault()
  press.stopPropagation()
  action()
}

/** Command, what stands for it, and Control are all "Mod". Control+Shift+Z means redo to many, and must not undo. */
function explorerStroke(press: KeyboardEvent): string {
  // Ctrl+C becomes Mod+C. For a stroke that stands for Meta+Z the pressed keys are used instead,
  // so Ctrl+Shift+Z becomes Mod+Shift+Z, which has no action.
  const [pressed, standsFor] = pressedStrokes(press)
  return (standsFor && standsFor !== 'Meta+Z' ? standsFor : pressed!).replace(/^(?:Meta|Ctrl)\+/, 'Mod+')
}

function treeActions(): KeyActions {
  const { path, selection } = explorer.getState().location
  const { paths } = selection
  return {
    'Mod+A': selectAll,
    'Mod+C': () => copyToFileClipboard(paths, 'copy'),
    'Mod+X': () => copyToFileClipboard(paths, 'move'),
    'Mod+V': () => pasteFileClipboard(targetFolder()),
    'Mod+Z': undoLastFileChange,
    'Mod+L': () => explorer.setState({ locationPopup: { kind: 'typed-path', path } }),
    'Alt+ArrowUp': () => navigate(parentFolderPath(path)),
    'Alt+ArrowLeft': () => stepInHistory(-1),
    'Alt+ArrowRight': () => stepInHistory(1),
    F2: () => paths.length === 1 && startInlineRename(paths[0]!),
    Delete: () => removeEntries(paths),
    'Mod+Backspace': () => removeEntries(paths),
    F5: refreshExplorer,
    Escape: () => select(emptyTreeSelection),
  }
}

function rowActions(entry: FileEntry, tree: HTMLElement): KeyActions {
  const { location } = explorer.getState()
  const { path, isDirectory } = entry
  const isOpen = location.expanded.has(path)
  // Does nothing if the parent folder has no row, as for entries at the top level.
  const selectParent = () =>
    shownEntry(parentFolderPath(path)) && select(onlyTreePath(parentFolderPath(path)))
  const openMenu = () => {
    // A key press has no pointer position, so the menu is placed at the lower edge of the focused
    // row, or of the tree if no such row is found.
    const { left, bottom } = (tree.querySelector('.is-focused') ?? tree).getBoundingClientRect()
    openRowMenu(entry, { x: left + 20, y: bottom, fromKeyboard: true })
  }
  return {
    'Mod+ArrowDown': () => openEntry(entry, 'for-good'),
    // A closed folder opens, and an open one passes the selection to the next row, which is its
    // first child if it has any.
    ArrowRight: () =>
      isDirectory && (isOpen ? selectRow(pathAfterStep('ArrowDown')!, {}) : toggleFolder(path)),
    ArrowLeft: () => (isOpen ? toggleFolder(path) : selectParent()),
    ContextMenu: openMenu,
    'Shift+F10': openMenu,
    Enter: () => startInlineRename(path),
    Space: () => selectRow(path, { toggle: true }),
  }
}

/**
 * Shift extends the range. Command or Control moves only the focus, unless Shift is held as well.
 */
function step({ key, shiftKey, metaKey, ctrlKey }: KeyboardEvent): (() => void) | undefined {
  const path = pathAfterStep(key)
  if (path === undefined) return undefined
  return () => selectRow(path, { range: shiftKey, focusOnly: (metaKey || ctrlKey) && !shiftKey })
}

/**
 * Steps stop at both ends: with five rows and the focus on index 4, ArrowDown gives min(5, 4) and
 * stays. Without a focused row the index is -1, so both arrows lead to row 0. An empty list gives
 * undefined, and step then leaves the key alone.
 */
function pathAfterStep(key: string): string | undefined {
  const state = explorer.getState()
  const rows = explorerRows(state)
  const { focus } = state.location.selection
  const index = rows.findIndex(({ entry }) => entry.path === focus)
  const last = rows.length - 1
  const target = {
    ArrowDown: Math.min(index + 1, last),
    ArrowUp: Math.max(index - 1, 0),
    Home: 0,
    End: last,
  }[key]
  if (target === undefined) return undefined
  // One that has just been renamed is not listed yet, and an arrow would lead to the top from there.
  return focus && index < 0 && isChangingFiles(state) ? focus : rows[target]?.entry.path
}

/**
 * The focus stays where it is if its entry is still shown; otherwise it goes to the first row, or
 * to null in an empty list.
 */
function selectAll(): void {
  const state = explorer.getState()
  const paths = explorerRows(state).map(({ entry }) => entry.path)
  const anchor = paths[0] ?? null
  select({ paths, anchor, focus: shownEntry(state.location.selection.focus)?.path ?? anchor })
}
